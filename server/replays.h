#pragma once

#include "battle/scenario/conditions.h"
#include "server/match_relay.h"
#include "server/request_context.h"

// The server replays each battle before it accepts the result, because a modified game can report anything.
namespace Server {

// Throws an OutdatedRequest if the game or its game database has another version than the server, because both have to
// compute the same battle.
void CheckVersions(const RequestContext& context);
// Returns the opponent that was chosen for the next battle at this venue. If the game hasn't asked for one, chooses it
// now. Call this before BeginBattle, which removes it.
Usr::Data::UserInfo TakeOpponent(RequestContext& context, const std::string& venue, const std::string& missionId);
// Stores what is needed to replay the battle that begins now. `conditions` don't have to contain the player.
void StoreConditions(RequestContext& context, Battle::BattleConditions conditions);

// Several numbers that say how good a battle was for the player. Higher ones are better.
using Rating = std::vector<int64_t>;

struct BattleResult {
  // What has happened in the battle, as far as it counts. Contains no events if the battle was too short to count.
  Battle::MissionRecordData Record;
  // True if the replay contradicts the result that the game has reported, and the player had such a case recently. Then
  // the battle counts neither as a victory nor as a defeat.
  bool IsUnconfirmed = false;
};
// Ends the battle with this ID, and replays it. `rate` rates its records: if `reported` has a better rating than the
// replay in any respect, the replay contradicts it.
BattleResult FinishBattle(RequestContext& context, const std::string& battle, const Battle::MissionRecordData& reported,
                          const std::function<Rating(const Battle::MissionRecordData&)>& rate);

// Replays a real-time match. Returns nothing if that fails.
std::optional<Battle::MatchResult> ReplayMatch(const Db::Data& data, const MatchRelay::PlayedMatch& match);

}  // namespace Server
