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

// Trees of objects in files, to be copied into the scene. docs/templates.md says how they are written.
class Templates {
public:
  Templates() = default;
  Templates(const Templates&) = delete;
  ~Templates();

  // "Prefabs/Ui/Tooltip". The same path gives the same object; none when there is no such file.
  Ref<Object> Load(std::string_view path);
  void CreateScene(std::string_view path);  // All its objects stand before the first hook runs.

  // How many living objects were copied from each template. Growth from one lobby to the next is a leak.
  std::map<std::string, int> LiveCopies() const;

  // A short word for a component's field: after AddShorthand("size", "Rectangle", "Size"), objects may say "size": [3,
  // 4].
  void AddShorthand(std::string_view word, std::string_view component, std::string_view field);

  const std::vector<std::string>& CheckAll();  // Loads every template, scene and animation.
  std::vector<std::string> Problems;           // Everything wrong that was found in files so far. Each was logged.

private:
  friend class TemplateReader;
  struct Shorthand {
    std::string component;
    std::string field;
  };
  const Json* Text(std::string_view path);  // With all that it takes over from others. Null for no such file.

  Lib::DbDictionary<std::string, Object*> loaded;
  std::unordered_map<std::string, std::unique_ptr<Json>> texts;
  std::unordered_map<std::string, Shorthand> shorthands;
};

// A copy of a template or of a living object, with its present values, below `parent` or at the top of the scene.
// All hooks that are due run in here.
Ref<Object> Instantiate(const Ref<Object>& original, Ref<Object> parent = nullptr);
Ref<Object> Instantiate(const Ref<Object>& original, Vector3 position);

// The same, for whoever holds a component of it: answers the copy's.
template <class T>
Ref<T> Instantiate(const Ref<T>& original, Ref<Object> parent = nullptr) {
  return Instantiate(Ref<Object>(original->Owner()), parent)->template Get<T>();
}

}  // namespace Engine
