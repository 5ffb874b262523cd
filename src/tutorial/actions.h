#pragma once

#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "tutorial/part.h"

// Steps that any lesson can have. None of them waits: what follows happens at once.
namespace App::Tut {

// The battle's camera glides there, or to where one sees so much of the field. Its limits hold.
Part::Action BattleCamPosAction(float x, float duration, std::function<void()> onComplete = {});
Part::Action BattleCamRangeAction(float range, float duration);

Part::Action ShowHideObjectsAction(std::vector<std::string> objects, bool show);  // Of the screen, by name.

// What of an object answers to fingers; the last one is the object itself.
enum class ComponentType { DRAG_COMP, DROP_COMP, INPUT_FIELD, SPRITE_BUTTON, MISSION_BUTTON, BATTLE_BUTTON };
using ComponentStates = std::vector<std::pair<std::string, std::vector<std::pair<ComponentType, bool>>>>;
Part::Action OnOffComponentsAction(ComponentStates objects, bool isUI, std::string objParrent = {});

}  // namespace App::Tut
