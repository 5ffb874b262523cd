#include "net/local_server.h"

#include "data/data.h"
#include "data/user.h"
#include "net/server_queue.h"

namespace App::Net {

namespace {

void Do(Usr::User& user, const LevelUpAction& ask, Api::LevelUpUnitResponse& answer) {
  Usr::Data::CardInfo* card = user.Profile.Cards.OwnedCards.Find(ask.UnitId);
  if (!card) throw Error("The player has no card \"" + ask.UnitId + "\" to level up");
  card->Count -= card->CopiesRequired();
  user.Pay({.Soft = card->NextLevelUpCost()});
  answer.XpGained = user.Data.Utils.GetLevelUpXpGain(card->Level++, card->Definition().Rarity);
  user.AddXp(answer.XpGained);
}

void Do(Usr::User& user, const UpdateTeamAction& ask, Api::EmptyResponse&) {
  std::vector<Usr::Data::Team> teams;
  for (const auto& slots : ask.Teams) {
    teams.emplace_back();
    for (const auto& slot : slots) {
      if (!teams.back().Add({slot.Slot, slot.Id})) throw Error("Two cards are in slot " + std::to_string(slot.Slot));
    }
  }
  user.Profile.Cards.Teams = std::move(teams);
  user.Profile.TeamPower = user.Data.Utils.CalculateTeamPower(user.GetTeam(ask.TeamIndex));
}

template <class Request>
std::shared_ptr<ActionResponse> Try(Usr::User& user, const ActionOrder& order) {
  if (order.Type != &ActionTypeOf<Request>()) return nullptr;
  auto answer = std::make_shared<typename Request::Response>();
  answer->Status = "OK";
  answer->ResponseCode = 200;
  Do(user, *static_cast<const Request*>(order.Request.get()), *answer);
  return answer;
}

}  // namespace

std::shared_ptr<ActionResponse> LocalServer::HandleRequest(Usr::User& user, const ActionOrder& order) {
  auto answer = Try<LevelUpAction>(user, order);
  return answer ? answer : Try<UpdateTeamAction>(user, order);
}

}  // namespace App::Net
