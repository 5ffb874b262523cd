#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "engine/core/coroutine.h"
#include "engine/core/object.h"
#include "ui/ui_config.h"

namespace Lib::Ui {

// Makes screens from their templates, by class and name: factory.Create<WindowController>("CardInfoWindow").
class UiFactory final : public Tracked {
public:
  explicit UiFactory(const UiContext& context) : context(context) {}
  void Init(const UiConfig& config);

  // None for a class that nobody registered and for a template that isn't there.
  template <class T>
  Ref<T> Create(std::string_view name = {}) {
    Ref<Engine::Object> made = Make(Engine::ClassOf<T>(), name);
    return made ? made->Get<T>() : nullptr;
  }
  // The same without a hitch: the template is read over several frames.
  template <class T>
  Engine::Coroutine CreateCoroutine(std::function<void(Ref<T>)> onFinished, std::string_view name = {}) {
    return MakeAsync(Engine::ClassOf<T>(), std::string(name),
                     [onFinished = std::move(onFinished)](Ref<Engine::Object> made) {
                       onFinished(made ? made->Get<T>() : nullptr);
                     });
  }

  void Destroy(Engine::Object& object);  // Or gives it back to its pool.

private:
  using ObjectCallback = std::function<void(Ref<Engine::Object>)>;
  std::string PathOf(const Engine::ComponentClass& type, std::string_view name) const;  // Empty for unknown classes.
  Ref<Engine::Object> Make(const Engine::ComponentClass& type, std::string_view name);
  Ref<Engine::Object> Make(const Ref<Engine::Object>& original, const std::string& path, bool usePool);
  Engine::Coroutine MakeAsync(const Engine::ComponentClass& type, std::string name, ObjectCallback onFinished);

  const UiContext& context;
  std::unordered_map<const Engine::ComponentClass*, CompFactory> factories;
};

}  // namespace Lib::Ui
