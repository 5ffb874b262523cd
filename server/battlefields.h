#pragma once

#include "data/battle_record.h"
#include "server/request_context.h"

namespace Server {

Db::MissionEnvSetup EnvironmentOf(const Db::Data& data, const std::string& missionId);
// Battles outside the map borrow the ground of one of its missions, but not the last three again.
std::string PickBattlefield(RequestContext& context);

// What the record of a battle tells, by the rules that it was fought by.
bool IsWon(const Battle::MissionRecordData& record, const Db::CustomSettings& rules);
void CheckSignature(const RequestContext& context, const Battle::MissionRecordData& record, const std::string& key);

// What a battle counts for quests: all that was done in it, and the victory. Some only ask for those of one place.
void CountBattleEvents(RequestContext& context, const Battle::MissionRecordData& record);
enum class Venue { Map, Arena, Event };
void CountVictory(RequestContext& context, Venue place, const std::string& mission = "");

}  // namespace Server
