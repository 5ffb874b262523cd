#pragma once

#include "net/card_actions.h"

namespace App::Usr {
class User;
}

namespace App::Net {

struct ActionOrder;

// Actions that are handled on this device, immediately and without the server. Currently unused, because the game sends
// all its actions to the server.
struct LevelUpAction : Action<"LevelUpAction", Api::LevelUpUnitResponse> {
  std::string UnitId;
  FIELDS(UnitId)
};
struct UpdateTeamAction : Action<"UpdateTeamAction", Api::EmptyResponse> {
  std::vector<std::vector<Api::UpdateTeamRequest::UnitSlot>> Teams;
  int TeamIndex = 0;
  FIELDS(Teams, TeamIndex)
};

namespace LocalServer {

// Returns the response to a LevelUpAction or UpdateTeamAction, or null for all other actions.
std::shared_ptr<ActionResponse> HandleRequest(Usr::User& user, const ActionOrder& order);

}  // namespace LocalServer

}  // namespace App::Net
