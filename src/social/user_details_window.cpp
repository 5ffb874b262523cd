/*
 * Shows a player's data and team, and the clan button that suits the place from which the window
 * was opened. Init stores and corrects the parameters first, because ShowPlayer and InitClanPanel
 * read them from there. The team's cards sit in Slots, and are released before new ones are added
 * and when the window is destroyed. Selecting a card turns off the window's back key until
 * OnUiEvent hears that the card window has closed.
 */
#include "social/user_details_window.h"

#include <fmt/format.h>

#include "base/if_alive.h"
#include "cards/base_card_content_loader.h"
#include "common/experimentation.h"
#include "data/globals.h"
#include "data/user.h"
#include "engine/canvas/layout.h"
#include "net/session.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/text_utils.h"

namespace App::Ui {

using Lib::Ui::Translate;
namespace Window = KvUiConfig::Window;

void UserDetailsWindowController::Created() {
  WindowController::Created();
  Lib::Ui::Evt::Event::Register<&UserDetailsWindowController::OnUiEvent>(this);
}

void UserDetailsWindowController::Destroyed() { ReleaseCards(); }

void UserDetailsWindowController::ReleaseCards() {
  for (const Ref<SlotController>& slot : Slots) {
    // Skips missing slots as well as slots without a card.
    if (Ref<CardController> card = slot ? slot->Card() : nullptr) card->Destroy();
  }
}

void UserDetailsWindowController::Init(const std::any& param) {
  // The pointer form of any_cast returns null for a wrong type, so the error below can name the
  // type that is needed.
  const auto* newParams = std::any_cast<Params>(&param);
  if (!newParams) throw Error("UserDetailsWindow needs UserDetailsWindowController::Params as its parameter");
  // The corrections below change this copy, not the caller's data.
  parameters = *newParams;
  Usr::Data::UserInfo& info = parameters.Info;
  const Usr::Data::UserProfile& player = Player().Profile;
  if (info.Id == player.Id) {  // The list that was tapped may have outdated data about the player.
    info.Name = player.Name.empty() ? player.Id : player.Name;
    info.ClanKey = player.ClanKey;
    info.Customization = player.Customization;
  }
  ShowPlayer();
  InitClanPanel();
}

void UserDetailsWindowController::ShowPlayer() {
  const Usr::User& user = Player();
  const Usr::Data::UserInfo& info = parameters.Info;
  auto hasFeature = [&](std::string_view feature) { return user.HasFeature(feature); };
  PlayerNameTxt->SetText(TextUtils::GetPlayerName(info.Name, info.Id));
  PlayerLevelTxt->SetText(fmt::format("{} {}", Translate("STR_BATTLE_ENERGY_UP"), info.LastKnownLevel));
  PlayerTeamPowerTxt->SetText(
      Translate("STR_TEAM_POWER", {{"value", TextUtils::GetNumberWithSpacing(info.TeamPower)}}));
  PlayerTeamPowerTxt->Owner()->SetActive(hasFeature(Experimentation::ShowTeamPower));
  const int* trophies = info.LastKnownTrophies.Find(Db::Globals::FIRST_ARENA);
  PlayerTrophiesTxt->SetText(TextUtils::GetNumberWithSpacing(trophies ? *trophies : 0));
  // Depends on both players: the displayed one must be a VIP, and the current one must have the
  // feature.
  VipBadge->SetActive(info.Vip && hasFeature(Experimentation::VipSubscription));
  if (info.Id == user.Profile.Id) Portrait->InitPlayerPortrait();
  else Portrait->Init(info.Customization);

  std::vector<Db::EnemyDefinition::EnemyUnit> teamUnits;
  for (const Usr::Data::PublicUnit& unit : info.Units) {
    // Units that are missing from the current user's data are left out. They neither take up a
    // slot nor count towards maxLargeCards.
    if (user.Data.Units.Contains(unit.Id))
      teamUnits.push_back({.UnitId = unit.Id, .Level = unit.Level, .ExtraPerks = unit.EquippedPerks});
  }
  // Has to come before AddCardsSlots, which doesn't remove the cards of a player shown earlier.
  ReleaseCards();
  constexpr bool skipEmptySlots = true;
  AddCardsSlots(BaseCardContentLoader::GetInitializedEnemyCards(BaseCardContentLoader::LoadCardPrefab(), teamUnits),
                Slots, skipEmptySlots);
  constexpr size_t maxLargeCards = 6;
  constexpr float smallScale = 0.8f;
  // Needs at least one slot, and takes the grid from the first slot's parent.
  Ref<Engine::Grid> grid = Slots.front()->Owner()->Parent()->Get<Engine::Grid>();
  // Six units keep the large cells, while seven make them smaller.
  if (teamUnits.size() <= maxLargeCards || !grid) return;
  grid->Cell = {grid->Cell.x * smallScale, grid->Cell.y * smallScale};
  grid->MarkDirty();
}

void UserDetailsWindowController::AddCardsSlots(const std::vector<Ref<CardController>>& cards,
                                                const std::vector<Ref<SlotController>>& slots, bool skipEmptySlots) {
  // Counts slots, not cards. For the cards A, null, B, skipping puts B into slot 1 and hides the
  // slots from 2 on. Without skipping, slot 1 stays empty and B goes into slot 2.
  size_t slotIndex = 0;
  for (const Ref<CardController>& card : cards) {
    if (!card) {
      if (!skipEmptySlots) slotIndex++;
      continue;
    }
    if (slotIndex >= slots.size()) {
      // No slot will hold this card, so ReleaseCards couldn't find it later.
      card->Destroy();
      continue;
    }
    card->SetCardType(CardController::CardType::Team);
    // An earlier call with fewer cards may have hidden this slot.
    slots[slotIndex]->Owner()->SetActive(true);
    slots[slotIndex++]->AddCard(*card);
    // IfAlive guards against a selection after this window is gone, since the callback uses the
    // window.
    card->SelectAction = IfAlive(this, [this](CardController& selectedCard) { OnCardSelect(selectedCard); });
    card->SetDraggable(false);
  }
  if (!skipEmptySlots) return;
  for (; slotIndex < slots.size(); slotIndex++) slots[slotIndex]->Owner()->SetActive(false);
}

// Disables the back key for this window while the card window is open, so that the back key closes the card window
// first.
void UserDetailsWindowController::OnCardSelect(CardController& card) {
  BtnClose->BackKeyClick = false;
  constexpr bool showAsEnemy = true;  // The card can be viewed, but not upgraded.
  card.ShowDetail(showAsEnemy);
}

void UserDetailsWindowController::OnUiEvent(const Lib::Ui::Evt::Event& event) {
  // Other windows send this event too. Only the card window's closing may turn the back key on
  // again.
  if (event.Type == Lib::Ui::Evt::Types::WindowCloseFinisihed && event.Param == Window::CardInfoWindow)
    BtnClose->BackKeyClick = true;
}

void UserDetailsWindowController::InitClanPanel() {
  const Usr::Data::UserInfo& info = parameters.Info;
  bool hasClan = !info.ClanKey.empty();
  bool canShowClan = hasClan && parameters.OpenFrom == OpenFrom::LEADERBOARDS;
  // The key comparison keeps leaders from kicking themselves. Since OpenFrom has a single value,
  // at most one of the two buttons is visible.
  bool canKick = hasClan && parameters.OpenFrom == OpenFrom::CLANS && parameters.AmIClanLeader &&
                 info.Key != Context->Session->UserKey();
  auto setUpButton = [this](const Ref<Lib::Ui::Comp::CButton>& button, bool isVisible, const char* window,
                            const std::any& param) {
    button->Owner()->SetActive(isVisible);
    // Otherwise, a second Init would leave the handler for the previous player's data in place,
    // and one click would run both.
    button->Clicked.Clear();
    // Captures `param` by copy, because the std::any that is created for the call no longer exists
    // when the player clicks.
    button->Clicked.Add(this, [=, this] {
      // The window may already be open with another player's clan. OpenWindow would then do nothing.
      constexpr bool immediately = true;
      Context->WindowManager->CloseWindow(window, immediately);
      Context->WindowManager->OpenWindow(window, param);
    });
  };
  setUpButton(BtnClanInfo, canShowClan, Window::ClanInfoWindow,
              ClanInfoData{.ClanKey = info.ClanKey, .OpenFrom = OpenFrom::LEADERBOARDS});
  setUpButton(BtnKickFromClan, canKick, Window::KickMemberWindow, info);
  // Hides the whole panel if neither button is visible.
  PnlClan->SetActive(canShowClan || canKick);
}

}  // namespace App::Ui
