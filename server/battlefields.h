#pragma once

#include "server/turn.h"

namespace Server {

Db::MissionEnvSetup EnvironmentOf(const Db::Data& data, const std::string& missionId);
std::string SomeBattlefield(Turn& turn);  // Battles outside the map borrow the ground of one of its missions.

}  // namespace Server
