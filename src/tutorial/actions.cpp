/*
 * Builds the actions that lessons run later. Each function only captures its arguments, and the
 * returned closure looks up the battle environment or the named objects when it runs, so an action
 * can be created before its scene exists. The camera actions start an animation on the
 * environment, while the others change their objects at once and skip names that they can't find.
 */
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

static Ref<Object> CanvasObject() { return Ref<Object>(Lib::Ui::UiManager::Current()->SceneCanvas->Owner()); }

Part::Action BattleCamPosAction(float x, float duration, std::function<void()> onComplete) {
  return [=] {
    Ref<Vis::BattleEnv> environment = Engine::World::Current().Get<Vis::BattleEnv>();
    constexpr bool useLimits = true;
    float startX = environment->BattleCamera->Position().x;
    Engine::Animate(
        environment.Get(), duration,
        [=](float progress) {
          // Reading the position in each step means that only x is animated, and changes to y and
          // z in the meantime are kept. From 10 to 20, an eased progress of 0.5 gives an x of 15.
          Vector3 position = environment->BattleCamera->Position();
          environment->BattleCamera->SetPosition({Lerp(startX, x, progress), position.y, position.z}, useLimits);
        })
        ->With(Engine::Ease::OutCubic)
        .Then(onComplete);
  };
}

Part::Action BattleCamRangeAction(float range, float duration) {
  return [=] {
    Ref<Vis::BattleEnv> environment = Engine::World::Current().Get<Vis::BattleEnv>();
    Vis::CameraLimits& limits = environment->BattleCamera->Limits;
    // The custom limit is set before ZoomMin is read for the animation's target. Nothing here
    // resets it, so it stays set after the animation.
    limits.UseCustomMinZoom = true;
    limits.CustomMinZoomValue = range;
    float startZoom = environment->BattleCamera->Zoom();
    float endZoom = limits.ZoomMin();
    constexpr bool useLimits = true;
    Engine::Animate(environment.Get(), duration, [=](float progress) {
      environment->BattleCamera->SetZoom(Lerp(startZoom, endZoom, progress), useLimits);
    })->With(Engine::Ease::OutCubic);
  };
}

Part::Action ShowHideObjectsAction(std::vector<std::string> objects, bool show) {
  return [=] {
    for (const std::string& name : objects) {
      if (Ref<Object> object = CanvasObject()->Find(name)) object->SetActive(show);
    }
  };
}

static void EnableComponent(Object& object, ComponentType type, bool isEnabled) {
  auto setEnabled = [isEnabled](const auto& component) {
    if (component) component->SetEnabled(isEnabled);
  };
  switch (type) {
    // Inactive children are searched too, so a component can be switched before its object is
    // shown.
    case ComponentType::DRAG_COMP: return setEnabled(object.FindInChildren<Lib::Ui::DragComponent>(Include::Inactive));
    case ComponentType::DROP_COMP: return setEnabled(object.FindInChildren<Lib::Ui::DropComponent>(Include::Inactive));
    case ComponentType::INPUT_FIELD: return setEnabled(object.Get<Engine::TextField>());
    case ComponentType::SPRITE_BUTTON:
      if (Ref<Vis::SpriteButton> button = object.Get<Vis::SpriteButton>()) button->Enable(isEnabled);
      return;
    case ComponentType::MISSION_BUTTON:
      for (const Ref<Engine::CircleCollider>& collider : object.FindAllInChildren<Engine::CircleCollider>())
        collider->SetEnabled(isEnabled);
      return;
    case ComponentType::BATTLE_BUTTON: return object.SetActive(isEnabled);
  }
}

Part::Action OnOffComponentsAction(ComponentStates objects, bool isUI, std::string parentName) {
  return [=] {
    Engine::World& world = Engine::World::Current();
    // UI objects are searched for below the canvas, and `parentName` is then ignored. Otherwise
    // the search covers the world, or only the parent if one is named; if that parent is missing,
    // the entry is skipped.
    auto findObject = [&](const std::string& name) -> Ref<Object> {
      if (isUI) return CanvasObject()->Find(name);
      if (parentName.empty()) return world.Find(name);
      Ref<Object> parent = world.Find(parentName);
      return parent ? parent->Find(name) : nullptr;
    };
    for (const auto& [name, states] : objects) {
      Ref<Object> object = findObject(name);
      if (!object) continue;
      // The states are applied in the listed order, so if a type is listed twice, the last value
      // wins.
      for (const auto& [type, isEnabled] : states) EnableComponent(*object, type, isEnabled);
    }
  };
}

}  // namespace App::Tut
