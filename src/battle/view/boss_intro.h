#pragma once

#include <string_view>

#include "battle/view/activity.h"

namespace App::Vis {

struct CutSceneContext;
class IBattleSession;
class Visual;

// What the player has been shown once on this device: bosses, by their mission, and units.
namespace IntrodactibleUnits {
bool IsKnown(std::string_view id);
void Add(std::string_view id);
}  // namespace IntrodactibleUnits

namespace CutScenes {
// Before the first fight against a boss: the camera goes over to him, he says who he is, and the battle begins. A touch
// on the way there spares one the rest. It ends where the mission begins: at one's own end of the field or in its
// middle.
Lib::Act::Step BossLevelIntro(const CutSceneContext& context, Lib::Act::ActivityManager& manager, bool isCentered);

// A short close-up of a unit. Who has it shown says how slowly the battle goes meanwhile. At its end it goes on.
void CloseUp(const CutSceneContext& context, Lib::Act::ActivityManager& manager, const Ref<Visual>& unit);

void ResumeBattle(IBattleSession& session);  // At the mission's own speed, after a pause or a slow motion.
}  // namespace CutScenes

}  // namespace App::Vis
