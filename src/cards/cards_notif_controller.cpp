#include "cards/cards_notif_controller.h"

#include <algorithm>

#include "data/user.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"

namespace App::Ui {

using Lib::Ui::Evt::Event;
using Lib::Ui::Evt::Types;

void CardsNotifController::Started() {
  if (!Game().User) return Show(/*count*/ 0);
  Event::Register<&CardsNotifController::OnEventReceived>(this);
  Usr::UserEvents& events = Player().Events;
  events.OnUnitLeveledUp.Add(this, [this](const auto&) { Refresh(); });
  events.OnUnitsAdded.Add(this, [this](const auto&) { Refresh(); });
  // Sent when the player gives copies to a clan member, for example.
  events.OnUnitUpdated.Add(this, [this](const auto&) { Refresh(); });
  events.OnTeamUpdated.Add<&CardsNotifController::Refresh>(this);
  Refresh();
}

void CardsNotifController::Refresh() {
  constexpr int requiredMissions = 5;
  const Usr::User& user = Player();
  bool isBeginner = user.GetFinishedMissionCount() < requiredMissions;
  if (isBeginner) return Show(/*count*/ 0);
  auto canLevelUp = [](const Usr::Data::CardInfo* card) {
    return card && card->Level < card->MaxLevel() && card->Count >= card->CopiesRequired();
  };
  Show(int(std::ranges::count_if(user.CurrentTeam(), canLevelUp)));
}

// The badge appears once the player has won enough missions, so refresh it after each battle.
void CardsNotifController::OnEventReceived(const Event& event) {
  if (event.Type == Types::SceneLoaded && event.Param == KvUiConfig::Scene::Map) Refresh();
}

}  // namespace App::Ui
