#pragma once

#include "data/battle_record.h"
#include "server/request_context.h"

namespace Server {

Db::MissionEnvSetup EnvironmentOf(const Db::Data& data, const std::string& missionId);
// Returns the mission whose battlefield is used for a battle outside the map. The last three battlefields aren't used
// again.
std::string PickBattlefield(RequestContext& context);

// Evaluate the record of a battle. `rules` are the rules of that battle.
bool IsWon(const Battle::MissionRecordData& record, const Db::CustomSettings& rules);
void CheckSignature(const RequestContext& context, const Battle::MissionRecordData& record, const std::string& key);

// Count what has happened in a battle for the player's quests: everything that they have done, and the victory. Some
// quests count only victories in certain places.
void CountBattleEvents(RequestContext& context, const Battle::MissionRecordData& record);
enum class Venue { Map, Arena, Event };
void CountVictory(RequestContext& context, Venue venue, const std::string& mission = "");

}  // namespace Server
