#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "base/dictionary.h"
#include "base/json.h"
#include "engine/core/object.h"

namespace Engine {

// Loads templates: files that describe object trees, which can be copied into the scene. The format is described in
// docs/templates.md.
class Templates {
public:
  Templates() = default;
  Templates(const Templates&) = delete;
  ~Templates();

  // Loads a template such as "Prefabs/Ui/Tooltip". If it has already been loaded, returns the same object again.
  // Returns null if there is no such file.
  Ref<Object> Load(std::string_view path);
  // Creates all objects in a scene, and only then calls Created on their components.
  void CreateScene(std::string_view path);

  // Returns the number of existing copies of each template. If a number grows with every visit to the lobby, there may
  // be a leak.
  std::map<std::string, int> LiveCopies() const;

  // Defines a shorthand for a component's field. After AddShorthand("size", "Rectangle", "Size"), objects in templates
  // can contain "size": [3, 4].
  void AddShorthand(std::string_view word, std::string_view component, std::string_view field);

  const std::vector<std::string>& CheckAll();  // Loads every template, scene and animation, and returns all problems.
  std::vector<std::string> Problems;           // All problems found so far. They have also been logged.

private:
  friend class TemplateReader;
  struct Shorthand {
    std::string component;
    std::string field;
  };
  // Returns the template's full form, including what it inherits from others, or null if there is no such file.
  const Json* LoadText(std::string_view path);

  Lib::DbDictionary<std::string, Object*> loadedTemplates;
  std::unordered_map<std::string, std::unique_ptr<Json>> texts;
  std::unordered_map<std::string, Shorthand> shorthands;
};

// Copies a template, or an existing object with its current values, and adds the copy below `parent` or at the top
// level of the scene. Immediately calls Created on the copy's components, and Enabled on those that are active.
Ref<Object> Instantiate(const Ref<Object>& original, Ref<Object> parent = nullptr);
Ref<Object> Instantiate(const Ref<Object>& original, Vector3 position);

// Copies the component's object and returns the copy's first component of this class.
template <class T>
Ref<T> Instantiate(const Ref<T>& original, Ref<Object> parent = nullptr) {
  return Instantiate(Ref<Object>(original->Owner()), parent)->template Get<T>();
}

}  // namespace Engine
