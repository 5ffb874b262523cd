#pragma once

#include "net/battle_actions.h"
#include "server/turn.h"

namespace Server {

Db::MissionEnvSetup EnvironmentOf(const Db::Data& data, const std::string& missionId);
std::string SomeBattlefield(Turn& turn);  // Battles outside the map borrow the ground of one of its missions.

// What the record of a battle tells, by the rules that it was fought by.
bool IsWon(const Battle::MissionRecordData& record, const Db::CustomSettings& rules);
void CheckSignature(const Turn& turn, const Battle::MissionRecordData& record, const std::string& key);
void CountDeeds(Turn& turn, const Battle::MissionRecordData& record);  // For quests.

// Somebody about as strong as the player, or as the mission wants them. The place is an arena, the map's or a live event.
Usr::Data::UserInfo FindOpponent(Turn& turn, const std::string& place, const std::string& missionId);

// The league of these trophies, and what a match changes of them. The answer tells what it brought.
int LeagueOf(const Db::Data& data, std::string_view arena, int trophies);
// A defeat costs less than a victory brings, so that people rise. In the last league it costs as much: there everybody
// comes to rest where they win half of their fights.
int CostOfDefeat(const Db::Data& data, std::string_view arena, int trophies);
void FinishMatch(Turn& turn, const std::string& arena, bool isWon, Net::Api::FinishPvpMissionResponse& answer);

// A season of the arena lasts four weeks. Then half of what somebody has won beyond the first leagues becomes gems, but
// nobody falls into a lower league.
constexpr int64_t Season = 28 * Day;
int PaidAtSeasonsEnd(const Db::Data& data, std::string_view arena, int trophies);  // So many of them.

}  // namespace Server
