#pragma once

#include "net/card_actions.h"

namespace App::Usr {
class User;
}

namespace App::Net {

struct ActionOrder;

// Actions that this device handles itself, immediately and without the server. The game doesn't use them at the moment:
// it sends all its actions to the server.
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
