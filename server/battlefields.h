#pragma once

#include "server/turn.h"

namespace Server {

Db::MissionEnvSetup EnvironmentOf(const Db::Data& data, const std::string& missionId);
std::string SomeBattlefield(Turn& turn);  // Battles outside the map borrow the ground of one of its missions.

// What the record of a battle tells. Every one ends with the summoner who fell.
bool IsWon(const Battle::MissionRecordData& record);
void CheckSignature(const Turn& turn, const Battle::MissionRecordData& record, const std::string& key);

}  // namespace Server
