#pragma once

#include "net/card_actions.h"

namespace App::Usr {
class User;
}

namespace App::Net {

struct ActionOrder;

// Actions that this device answers by itself, at once and without the server's word. The game asks for none of them
// today: all that it does goes to the server.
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

std::shared_ptr<ActionResponse> HandleRequest(Usr::User& user, const ActionOrder& order);  // None for all others.

}  // namespace LocalServer

}  // namespace App::Net
