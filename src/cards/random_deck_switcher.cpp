#include "cards/random_deck_switcher.h"

#include <algorithm>

#include "data/user.h"
#include "ui/game.h"
#include "ui/text_ext.h"
#include "ui_common/ui_message_box.h"

namespace App::Ui {

bool RandomDeckSwitcher::MeetsCardRequirements(bool showMessage, const std::vector<Ref<SlotController>>* playerSlots) {
  constexpr int fullTeamSize = Usr::Data::CardTeams::MaxInTeam;
  const Usr::User& user = Player();
  // Only random decks need a full team, and only if the player owns enough cards for it.
  if (!user.Data.RandomDecks.Enabled || user.Profile.Cards.OwnedCards.Size() < fullTeamSize) return true;
  auto teamSize = playerSlots
                      ? std::ranges::count_if(*playerSlots, [](const auto& slot) { return !slot->IsFree(); })
                      : std::ranges::count_if(user.CurrentTeam(), [](const auto* card) { return card != nullptr; });
  if (teamSize >= fullTeamSize) return true;
  if (showMessage) UiMessageBox::OpenMessage("", Lib::Ui::Translate("STR_TEAM_SIZE_RESTRICTION_8"));
  return false;
}

}  // namespace App::Ui
