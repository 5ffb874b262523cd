#pragma once

#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "tutorial/part.h"

// Actions that any lesson can perform. They return immediately, even if they start an animation.
namespace App::Tut {

// Moves the battle camera to `x`, or zooms until `range` is visible. The camera's limits apply.
Part::Action BattleCamPosAction(float x, float duration, std::function<void()> onComplete = {});
Part::Action BattleCamRangeAction(float range, float duration);

// Shows or hides the objects with these names on the UI canvas.
Part::Action ShowHideObjectsAction(std::vector<std::string> objects, bool show);

// The component of an object to enable or disable. BATTLE_BUTTON shows or hides the whole object instead.
enum class ComponentType { DRAG_COMP, DROP_COMP, INPUT_FIELD, SPRITE_BUTTON, MISSION_BUTTON, BATTLE_BUTTON };
using ComponentStates = std::vector<std::pair<std::string, std::vector<std::pair<ComponentType, bool>>>>;
Part::Action OnOffComponentsAction(ComponentStates objects, bool isUI, std::string parentName = {});

}  // namespace App::Tut
