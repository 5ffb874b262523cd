#pragma once

#include <span>

#include "battle/scenario/conditions.h"

namespace App::Battle {

// Replays a battle from its conditions, and from the seed and the user's actions in `record`. Ignores all other
// recorded events, because the AI opponent makes its decisions again. Skips cards that can't be played at the recorded
// time. Stops at the end of `record`, or when the battle has been decided.
//
// Returns the new record. If `record` is genuine, the two are identical. Throws an Error if the game database lacks
// something that the battle needs.
MissionRecordData Replay(const BattleConditions& conditions, const Db::Data& data, const Db::CustomSettings& rules,
                         const MissionRecordData& record);

// Returns the seed stored in the record. It can be missing if the record was forged or comes from a client that doesn't
// store it.
std::optional<int> SeedOf(const MissionRecordData& record);

enum class MatchResult { Undecided, LeftWon, RightWon, Draw };
// Replays the first `duration` milliseconds of a real-time match. `uses` contains the messages that the battle server
// sent to both players, one for each card used. The player in `conditions` is the summoner on the left.
MatchResult ReplayMatch(const BattleConditions& conditions, const Db::Data& data, const Db::CustomSettings& rules,
                        int seed, std::span<const Json> uses, int duration);

// Plays a whole battle in which an AI also plays the user's cards. For tests and benchmarks that need a genuine record.
MissionRecordData PlayAutomatically(const BattleConditions& conditions, const Db::Data& data,
                                    const Db::CustomSettings& rules, int seed);

}  // namespace App::Battle
