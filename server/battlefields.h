#pragma once

#include "server/turn.h"

namespace Server {

Db::MissionEnvSetup EnvironmentOf(const Db::Data& data, const std::string& missionId);
std::string SomeBattlefield(Turn& turn);  // Battles outside the map borrow the ground of one of its missions.

// What the record of a battle tells, by the rules that it was fought by.
bool IsWon(const Battle::MissionRecordData& record, const Db::CustomSettings& rules);
void CheckSignature(const Turn& turn, const Battle::MissionRecordData& record, const std::string& key);
void CountDeeds(Turn& turn, const Battle::MissionRecordData& record);  // For quests.
void CountWinWithTeam(Turn& turn);

}  // namespace Server
