#pragma once

#include "server/request_context.h"

namespace Server {

// The next opponent at a place stays the same for an hour, or until they fight: nobody looks for an easier one by going
// away and coming back. But whom one can't beat doesn't bar the way for days.
const Usr::Data::UserInfo& NextOpponent(RequestContext& context, const std::string& place, const std::string& missionId,
                                        bool isAnother = false);

// Somebody about as strong as the player, or as the mission wants them. The place is an arena, the map's or a live event.
Usr::Data::UserInfo FindOpponent(RequestContext& context, const std::string& place, const std::string& missionId);

}  // namespace Server
