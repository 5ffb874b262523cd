#pragma once

#include <string_view>

#include "battle/view/activity.h"

namespace App::Vis {

struct CutSceneContext;
class IBattleSession;
class Visual;

// Stores which bosses (by mission ID) and units have already been introduced on this device.
namespace IntrodactibleUnits {
bool IsKnown(std::string_view id);
void Add(std::string_view id);
}  // namespace IntrodactibleUnits

namespace CutScenes {
// Introduces a boss before the first battle against it: the camera moves to the boss, its name appears, and the battle
// starts. A touch while the camera is panning skips the rest. Ends with the mission's usual view: the middle of the
// field if `isCentered`, otherwise the player's end.
Lib::Act::Step BossLevelIntro(const CutSceneContext& context, Lib::Act::ActivityManager& manager, bool isCentered);

// Shows a short close-up of a unit. The caller can slow down or pause the battle for its duration. Afterwards, the
// battle continues at its usual speed.
void CloseUp(const CutSceneContext& context, Lib::Act::ActivityManager& manager, const Ref<Visual>& unit);

void ResumeBattle(IBattleSession& session);  // Continues after a pause or slow motion, at the mission's own speed.
}  // namespace CutScenes

}  // namespace App::Vis
