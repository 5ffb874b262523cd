/*
 * Moves the card editor to the next or previous team. A click compares the cards in the slots with
 * the stored team; if they differ, they are saved first, and the switch waits for the success
 * callback. The switch returns all cards to the inventory, fills the slots from the new team and
 * then saves that one.
 */
#include "cards/team_switcher.h"

#include "cards/base_card_content_loader.h"
#include "cards/cards_content_controller.h"
#include "data/user.h"
#include "net/card_actions.h"
#include "ui/game.h"
#include "ui/ui_manager.h"
#include "ui_common/input_lock.h"

namespace App::Ui {

void TeamSwitcher::OnSwitchTeamClick(bool next) {
  CardUtils::Team team = editor.GetUnitsFromSlots();
  if (CardUtils::IsTeamEqual(Player().GetTeam(editor.CurrentTeam), team)) return SwitchTeams(next);
  // The save may finish after the editor has gone, so the switch is bound to the editor's
  // lifetime. OnTeamUpdate runs in either case.
  auto switchTeams = IfAlive(&editor, [this, next] { SwitchTeams(next); });
  auto onSaved = [switchTeams] {
    Player().OnTeamUpdate();
    switchTeams();
  };
  Player().Actions->Cards->UpdateTeam(editor.GetTeamsForSave(team), editor.CurrentTeam, WithInputLock(onSaved));
}

void TeamSwitcher::SwitchTeams(bool next) {
  constexpr int teamCount = Usr::Data::CardTeams::MaxTeams;
  int step = next ? 1 : -1;
  // Adding teamCount avoids a negative remainder. With five teams, going back from team 0 gives (0
  // - 1 + 5) % 5 = 4.
  editor.CurrentTeam = (editor.CurrentTeam + step + teamCount) % teamCount;
  editor.CardsView().SetTeamTitle(editor.CurrentTeam);
  SwitchToTeam(editor.CurrentTeam);
  editor.SaveIfComplete();  // Once the new team has been saved, it is used in battles.
}

void TeamSwitcher::SwitchToTeam(int teamIndex) {
  // Empty the slots first: a card that is in both teams must be back in the inventory before
  // AddTeam takes it from there.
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
    // An empty place in the team, or a card that the inventory doesn't have, leaves its editor
    // slot empty. The other cards keep their positions.
    Ref<InventorySlot> slot = team[i] ? editor.CardsView().FindSlot(team[i]->Id) : nullptr;
    Ref<CardController> card = slot ? slot->Card() : nullptr;
    if (!card) continue;
    editor.PopCardFromInventory(*card);
    editor.AddCardToTeam(*card, editor.Slots[i]);
    editor.ShowInUse(*slot);
  }
}

}  // namespace App::Ui
