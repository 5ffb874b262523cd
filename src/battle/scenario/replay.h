#pragma once

#include <span>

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

// Returns the seed that the record contains, or nothing if it comes from a game without this feature or was forged.
std::optional<int> SeedOf(const MissionRecordData& record);

enum class MatchResult { Undecided, LeftWon, RightWon, Draw };
// Computes a real-time match until `duration`, in milliseconds. `uses` are the messages with which the battle server
// has sent the players' cards to them. The player in `conditions` is the summoner on the left.
MatchResult ReplayMatch(const BattleConditions& conditions, const Db::Data& data, const Db::CustomSettings& rules,
                        int seed, std::span<const Json> uses, int duration);

// Plays a whole battle in which an AI also plays the user's cards. For tests and benchmarks that need a genuine record.
MissionRecordData PlayAutomatically(const BattleConditions& conditions, const Db::Data& data,
                                    const Db::CustomSettings& rules, int seed);

}  // namespace App::Battle
