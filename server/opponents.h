#pragma once

#include "server/turn.h"

namespace Server {

// Somebody about as strong as the player, or as the mission wants them. The place is an arena, the map's or a live event.
Usr::Data::UserInfo FindOpponent(Turn& turn, const std::string& place, const std::string& missionId);

}  // namespace Server
