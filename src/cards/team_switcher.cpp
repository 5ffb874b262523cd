#include "cards/team_switcher.h"

#include "cards/base_card_content_loader.h"
#include "cards/cards_content_controller.h"
#include "data/user.h"
#include "net/net_actions.h"
#include "ui/game.h"
#include "ui/ui_manager.h"

namespace App::Ui {

using Lib::Ui::UiManager;

void TeamSwitcher::OnSwitchTeamClick(bool next) {
  Ref<Usr::User> user = editor.Context->User;
  CardUtils::Team team = editor.GetUnitsFromSlots();
  if (CardUtils::IsTeamEqual(user->GetTeam(editor.CurrentTeam), team)) return SwitchTeams(next);
  UiManager::Current()->ShowNetActionLoading(false);
  user->Actions->UpdateTeam(editor.GetTeamsForSave(team), editor.CurrentTeam,
                            [this, user, next, alive = Ref(&editor)](const auto&) {
                              UiManager::Current()->HideNetActionLoading();
                              if (alive) SwitchTeams(next);
                              user->OnTeamUpdate();
                            });
}

void TeamSwitcher::SwitchTeams(bool next) {
  constexpr int count = Usr::Data::CardTeams::MaxTeams;
  editor.CurrentTeam = (editor.CurrentTeam + (next ? 1 : count - 1)) % count;
  editor.Editor().SetTeamTitle(editor.CurrentTeam);
  SwitchToTeam(editor.CurrentTeam);
}

void TeamSwitcher::SwitchToTeam(int teamIndex) {
  PopTeam();
  AddTeam(teamIndex);
}

void TeamSwitcher::PopTeam() {
  for (const Ref<SlotController>& slot : editor.Slots) {
    Ref<CardController> card = slot->Card();
    if (!card) continue;
    editor.PopCardFromTeam(*card);
    editor.AddCardToInventory(*card);
  }
}

void TeamSwitcher::AddTeam(int teamIndex) {
  CardUtils::Team team = Player().GetTeam(teamIndex);
  for (size_t i = 0; i < team.size() && i < editor.Slots.size(); i++) {
    Ref<InventorySlot> place = team[i] ? editor.Editor().FindSlot(team[i]->Id) : nullptr;
    Ref<CardController> card = place ? place->Card() : nullptr;
    if (!card) continue;
    editor.PopCardFromInventory(*card);
    editor.AddCardToTeam(*card, editor.Slots[i]);
    editor.ShowInUse(*place);
  }
}

}  // namespace App::Ui
