/*
 * Creates screen objects from a table that maps component classes to template folders. Init has to
 * run first, because a class that isn't in the table yields null. Both ways of creating an object
 * share TemplatePath and InstantiateTemplate, but only the synchronous one uses the pool.
 */
#include "ui/ui_factory.h"

#include "res/resource_manager.h"
#include "ui/scene_canvas.h"
#include "ui/ui_scene.h"

namespace Lib::Ui {

void UiFactory::Init(const UiConfig& config) {
  factories = config.CompFactories;
  // insert doesn't replace existing keys, so a folder from the config takes precedence over these
  // defaults.
  factories.insert({
      {&Engine::ClassOf<WindowController>(), {"Prefabs/Ui/Windows/", ""}},
      {&Engine::ClassOf<UiSceneController>(), {"Prefabs/Ui/UiScene/", ""}},
      {&Engine::ClassOf<Comp::TransitionBackground>(), {"Prefabs/Lib/Ui/Components/", "TransitionBackground"}},
      {&Engine::ClassOf<Comp::SceneCanvas>(), {"Prefabs/Lib/Ui/Components/", "SceneCanvas"}},
  });
}

std::string UiFactory::TemplatePath(const Engine::ComponentClass& type, std::string_view name) const {
  auto found = factories.find(&type);
  if (found == factories.end()) return "";
  const CompFactory& factory = found->second;
  // A fixed PrefabName overrides `name`. With the defaults, a window named "CardInfoWindow" gives
  // "Prefabs/Ui/Windows/CardInfoWindow".
  return factory.PrefabPath + (factory.PrefabName.empty() ? std::string(name) : factory.PrefabName);
}

Ref<Engine::Object> UiFactory::CreateObject(const Engine::ComponentClass& type, std::string_view name) {
  std::string path = TemplatePath(type, name);
  Ref<Engine::Object> prefab = path.empty() ? nullptr : context.ResourceManager->LoadPrefab(path);
  constexpr bool usePool = true;
  return prefab ? InstantiateTemplate(prefab, path, usePool) : nullptr;
}

Ref<Engine::Object> UiFactory::InstantiateTemplate(const Ref<Engine::Object>& prefab, const std::string& path,
                                                   bool usePool) {
  Ref<Engine::Object> object = context.ResourceManager->Instantiate(prefab, usePool);
  // Keeps the part after the last slash. Without a slash, npos + 1 wraps to 0 and the whole path
  // is used.
  object->Name = path.substr(path.rfind('/') + 1);
  return object;
}

Engine::Coroutine UiFactory::CreateObjectAsync(const Engine::ComponentClass& type, std::string name,
                                               ObjectCallback onFinished) {
  std::string path = TemplatePath(type, name);
  Ref<Engine::Object> prefab;
  if (!path.empty())
    co_await context.ResourceManager->LoadPrefab(path, [&](Ref<Engine::Object> loaded) { prefab = loaded; });
  constexpr bool usePool = false;
  // Also called with null on failure, so the caller isn't left waiting.
  onFinished(prefab ? InstantiateTemplate(prefab, path, usePool) : nullptr);
}

void UiFactory::Destroy(Engine::Object& object) { context.ResourceManager->DestroyGameObject(&object); }

}  // namespace Lib::Ui
