#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "engine/core/coroutine.h"
#include "engine/core/object.h"
#include "ui/ui_config.h"

namespace Lib::Ui {

// Creates screens from their templates, by class and name: factory.Create<WindowController>("CardInfoWindow").
class UiFactory final : public Tracked {
public:
  explicit UiFactory(const UiContext& context) : context(context) {}
  void Init(const UiConfig& config);

  // Creates a screen. Returns null if the class isn't registered, or if the template doesn't exist or has no component
  // of that class.
  template <class T>
  Ref<T> Create(std::string_view name = {}) {
    Ref<Engine::Object> object = CreateObject(Engine::ClassOf<T>(), name);
    return object ? object->Get<T>() : nullptr;
  }
  // Like Create, but doesn't use the object pool, and loads the template over several frames to avoid a hitch.
  template <class T>
  Engine::Coroutine CreateCoroutine(std::function<void(Ref<T>)> onFinished, std::string_view name = {}) {
    return CreateObjectAsync(Engine::ClassOf<T>(), std::string(name),
                             [onFinished = std::move(onFinished)](Ref<Engine::Object> object) {
                               onFinished(object ? object->Get<T>() : nullptr);
                             });
  }

  void Destroy(Engine::Object& object);  // Returns pooled objects to their pool instead.

private:
  using ObjectCallback = std::function<void(Ref<Engine::Object>)>;
  // Returns the path of a screen's template file, or an empty string if the class isn't registered.
  std::string TemplatePath(const Engine::ComponentClass& type, std::string_view name) const;
  Ref<Engine::Object> CreateObject(const Engine::ComponentClass& type, std::string_view name);
  Ref<Engine::Object> InstantiateTemplate(const Ref<Engine::Object>& prefab, const std::string& path, bool usePool);
  Engine::Coroutine CreateObjectAsync(const Engine::ComponentClass& type, std::string name, ObjectCallback onFinished);

  const UiContext& context;
  std::unordered_map<const Engine::ComponentClass*, CompFactory> factories;
};

}  // namespace Lib::Ui
