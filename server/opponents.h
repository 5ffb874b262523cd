#pragma once

#include "server/request_context.h"

namespace Server {

// Returns the next opponent in an arena, on the map or in a live event. It usually stays the same for an hour, or until
// the player has fought against it. This way, nobody gets an easier opponent by leaving and coming back, but an
// opponent that is too strong doesn't block the player for days.
const Usr::Data::UserInfo& NextOpponent(RequestContext& context, const std::string& venue, const std::string& missionId,
                                        bool mustBeNew = false);

// Generates an opponent who is about as strong as the player, or as the mission requires. `venue` is an arena, the map
// or a live event.
Usr::Data::UserInfo FindOpponent(RequestContext& context, const std::string& venue, const std::string& missionId);

}  // namespace Server
