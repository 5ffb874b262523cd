#pragma once

#include "battle/scenario/conditions.h"

namespace App::Battle {

// Computes a battle again from its conditions and from the cards that the user has played according to `record`. All
// other parts of the record are ignored: the AI opponent makes its own decisions again. Returns the new record, which
// equals the old one if that is genuine. Cards that can't be played at their time are skipped. The battle stops where
// `record` ends, or when it has been decided.
//
// Throws an Error if the game database doesn't contain everything that the battle needs.
MissionRecordData Replay(const BattleConditions& conditions, const Db::Data& data, const Db::CustomSettings& rules,
                         const MissionRecordData& record);

// The seed that the record contains, or nothing if it comes from a game without this feature or was forged.
std::optional<int> SeedOf(const MissionRecordData& record);

}  // namespace App::Battle
