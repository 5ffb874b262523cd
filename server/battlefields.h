#pragma once

#include "data/battle_record.h"
#include "server/request_context.h"

namespace Server {

Db::MissionEnvSetup EnvironmentOf(const Db::Data& data, const std::string& missionId);
// Chooses the battlefield for a battle that isn't a map mission, and returns the ID of a mission that uses it. Avoids
// the environments of the last three battlefields chosen for this player.
std::string PickBattlefield(RequestContext& context);

// Evaluate a battle record. CheckSignature throws an InvalidRequest if the signature is wrong.
bool IsWon(const Battle::MissionRecordData& record, const Db::CustomSettings& rules);
void CheckSignature(const RequestContext& context, const Battle::MissionRecordData& record,
                    const std::string& signature);

// Update the player's quests after a battle. CountBattleEvents counts the spells that the player used and the enemy
// units that died. CountVictory needs the venue, because some quests only count victories at a certain venue.
void CountBattleEvents(RequestContext& context, const Battle::MissionRecordData& record);
enum class Venue { Map, Arena, Event };
void CountVictory(RequestContext& context, Venue venue, const std::string& mission = "");

}  // namespace Server
