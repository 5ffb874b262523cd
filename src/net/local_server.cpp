/*
 * Carries out two kinds of action directly on the user's data instead of sending them.
 * HandleRequest offers the order to TryHandleAction once per supported type. The matching attempt
 * creates a success response and lets the HandleAction overload for that type change the user and
 * fill in the response. Errors thrown there reach the caller, who then gets no response.
 */
#include "net/local_server.h"

#include "data/data.h"
#include "data/user.h"
#include "net/server_queue.h"

namespace App::Net {

namespace {

void HandleAction(Usr::User& user, const LevelUpAction& request, Api::LevelUpUnitResponse& response) {
  Usr::Data::CardInfo* card = user.Profile.Cards.OwnedCards.Find(request.UnitId);
  if (!card) throw Error("The player has no card \"" + request.UnitId + "\" to level up");
  card->Count -= card->CopiesRequired();
  user.Pay({.Soft = card->NextLevelUpCost()});
  // The post-increment keeps the old level for the XP formula: going from 4 to 5 earns the XP for
  // level 4.
  int previousLevel = card->Level++;
  response.XpGained = user.Data.Utils.GetLevelUpXpGain(previousLevel, card->Definition().Rarity);
  user.AddXp(response.XpGained);
}

void HandleAction(Usr::User& user, const UpdateTeamAction& request, Api::EmptyResponse&) {
  // Built separately, so that two cards in one slot throw before the profile's teams are replaced.
  std::vector<Usr::Data::Team> teams;
  for (const auto& slots : request.Teams) {
    teams.emplace_back();
    for (const auto& slot : slots) {
      if (!teams.back().Add({slot.Slot, slot.Id})) throw Error("Two cards are in slot " + std::to_string(slot.Slot));
    }
  }
  user.Profile.Cards.Teams = std::move(teams);
  user.Profile.TeamPower = user.Data.Utils.CalculateTeamPower(user.GetTeam(request.TeamIndex));
}

template <class Request>
std::shared_ptr<ActionResponse> TryHandleAction(Usr::User& user, const ActionOrder& order) {
  // Types are compared by address. The static_cast below relies on this check.
  if (order.Type != &ActionTypeOf<Request>()) return nullptr;
  auto response = std::make_shared<typename Request::Response>();
  response->Status = "OK";
  response->ResponseCode = 200;
  HandleAction(user, *static_cast<const Request*>(order.Request.get()), *response);
  return response;
}

}  // namespace

std::shared_ptr<ActionResponse> LocalServer::HandleRequest(Usr::User& user, const ActionOrder& order) {
  auto response = TryHandleAction<LevelUpAction>(user, order);
  return response ? response : TryHandleAction<UpdateTeamAction>(user, order);
}

}  // namespace App::Net
