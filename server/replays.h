#pragma once

#include "battle/scenario/conditions.h"
#include "server/match_relay.h"
#include "server/request_context.h"

// The server replays each battle before it accepts the result, because a modified game can report anything.
namespace Server {

// Throws an OutdatedRequest if the game and the server use different versions of the simulation or the game database,
// because both have to compute the same battle.
void CheckVersions(const RequestContext& context);
// Returns the opponent that was chosen for the next battle at this venue. If the game hasn't asked for one, chooses it
// now. Call this before BeginBattle, which removes it.
Usr::Data::UserInfo TakeOpponent(RequestContext& context, const std::string& venue, const std::string& missionId);
// Stores what is needed to replay the battle that begins now. `conditions.Player` is filled in automatically.
void StoreConditions(RequestContext& context, Battle::BattleConditions conditions);

// Rates a battle by one or more criteria. Higher numbers are better for the player.
using Rating = std::vector<int64_t>;

struct BattleResult {
  // The record that counts, either from the replay or from the game. Contains no events if nothing counts, for example
  // because the battle was too short.
  Battle::MissionRecordData Record;
  // True if the replay contradicts the reported result, and such a result was already accepted from this player within
  // the last week. The battle then counts neither as a victory nor as a defeat.
  bool IsUnconfirmed = false;
};
// Ends the battle with this ID, and replays it. `rate` rates the reported record and that of the replay. If the
// reported record is better by any criterion, the replay contradicts it.
BattleResult FinishBattle(RequestContext& context, const std::string& battle, const Battle::MissionRecordData& reported,
                          const std::function<Rating(const Battle::MissionRecordData&)>& rate);

// Replays a real-time match. Returns nullopt if that fails.
std::optional<Battle::MatchResult> ReplayMatch(const Db::Data& data, const MatchRelay::PlayedMatch& match);

}  // namespace Server
