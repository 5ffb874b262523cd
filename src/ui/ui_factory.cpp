#include "ui/ui_factory.h"

#include "engine/core/world.h"
#include "ui/scene_canvas.h"
#include "ui/ui_scene.h"

namespace Lib::Ui {

void UiFactory::Init(const UiConfig& config) {
  places = config.CompFactories;
  places.insert({
      {&Engine::ClassOf<WindowController>(), {"Prefabs/Ui/Windows/", ""}},
      {&Engine::ClassOf<UiSceneController>(), {"Prefabs/Ui/UiScene/", ""}},
      {&Engine::ClassOf<Comp::TransitionBackground>(), {"Prefabs/Lib/Ui/Components/", "TransitionBackground"}},
      {&Engine::ClassOf<Comp::SceneCanvas>(), {"Prefabs/Lib/Ui/Components/", "SceneCanvas"}},
  });
}

std::string UiFactory::PathOf(const Engine::ComponentClass& type, std::string_view name) const {
  auto place = places.find(&type);
  if (place == places.end()) return "";
  return place->second.PrefabPath + (place->second.PrefabName.empty() ? std::string(name) : place->second.PrefabName);
}

Ref<Engine::Object> UiFactory::Make(const Engine::ComponentClass& type, std::string_view name) {
  std::string path = PathOf(type, name);
  Ref<Engine::Object> original = path.empty() ? nullptr : Engine::World::Current().Templates.Load(path);
  if (!original) return nullptr;
  Ref<Engine::Object> made = Engine::Instantiate(original);
  made->Name = path.substr(path.rfind('/') + 1);
  return made;
}

Engine::Routine UiFactory::MakeLater(const Engine::ComponentClass& type, std::string name, Made onFinished) {
  onFinished(Make(type, name));
  co_return;
}

void UiFactory::Destroy(Engine::Object& object) { object.Destroy(); }

}  // namespace Lib::Ui
