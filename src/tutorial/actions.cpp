#include "tutorial/actions.h"

#include "battle/view/battle_env.h"
#include "engine/canvas/text_field.h"
#include "engine/core/collider.h"
#include "engine/core/tween.h"
#include "engine/core/world.h"
#include "motion/sprite_helpers.h"
#include "ui/drag.h"
#include "ui/ui_manager.h"

namespace App::Tut {

using Engine::Include, Engine::Object;

static Ref<Object> Screen() { return Ref<Object>(Lib::Ui::UiManager::Current()->SceneCanvas->Owner()); }

Part::Action BattleCamPosAction(float x, float duration, std::function<void()> onComplete) {
  return [=] {
    Ref<Vis::BattleEnv> field = Engine::World::Current().Get<Vis::BattleEnv>();
    float from = field->BattleCamera->Position().x;
    Engine::Animate(field.Get(), duration,
                    [=](float t) {
                      Vector3 at = field->BattleCamera->Position();
                      field->BattleCamera->SetPosition({Lerp(from, x, t), at.y, at.z}, true);
                    })
        ->With(Engine::Ease::OutCubic)
        .Then(onComplete);
  };
}

Part::Action BattleCamRangeAction(float range, float duration) {
  return [=] {
    Ref<Vis::BattleEnv> field = Engine::World::Current().Get<Vis::BattleEnv>();
    Vis::CameraLimits& limits = field->BattleCamera->Limits;
    limits.UseCustomMinZoom = true;
    limits.CustomMinZoomValue = range;
    float from = field->BattleCamera->Zoom(), to = limits.ZoomMin();
    Engine::Animate(field.Get(), duration, [=](float t) {
      field->BattleCamera->SetZoom(Lerp(from, to, t), true);
    })->With(Engine::Ease::OutCubic);
  };
}

Part::Action ShowHideObjectsAction(std::vector<std::string> objects, bool show) {
  return [=] {
    for (const std::string& name : objects) {
      if (Ref<Object> object = Screen()->Find(name)) object->SetActive(show);
    }
  };
}

static void Switch(Object& object, ComponentType what, bool on) {
  auto enable = [on](const auto& component) {
    if (component) component->SetEnabled(on);
  };
  switch (what) {
    case ComponentType::DRAG_COMP: return enable(object.FindInChildren<Lib::Ui::DragComponent>(Include::Inactive));
    case ComponentType::DROP_COMP: return enable(object.FindInChildren<Lib::Ui::DropComponent>(Include::Inactive));
    case ComponentType::INPUT_FIELD: return enable(object.Get<Engine::TextField>());
    case ComponentType::SPRITE_BUTTON:
      if (Ref<Vis::SpriteButton> button = object.Get<Vis::SpriteButton>()) button->Enable(on);
      return;
    case ComponentType::MISSION_BUTTON:
      for (const Ref<Engine::CircleCollider>& area : object.FindAllInChildren<Engine::CircleCollider>())
        area->SetEnabled(on);
      return;
    case ComponentType::BATTLE_BUTTON: return object.SetActive(on);
  }
}

Part::Action OnOffComponentsAction(ComponentStates objects, bool isUI, std::string objParrent) {
  return [=] {
    Engine::World& world = Engine::World::Current();
    Ref<Object> above = isUI ? Screen() : objParrent.empty() ? nullptr : world.Find(objParrent);
    for (const auto& [name, switches] : objects) {
      Ref<Object> object = above ? above->Find(name) : objParrent.empty() || isUI ? world.Find(name) : nullptr;
      for (const auto& [what, on] : switches) {
        if (object) Switch(*object, what, on);
      }
    }
  };
}

}  // namespace App::Tut
