/*
 * Shows the card collection and forwards card operations to the faction panels. Adding or removing
 * a card goes through FindSlot, which asks each panel in turn for the slot with the card's id.
 * Scrolling to a card turns its world position into a relative position in the list. Feature flags
 * of the current user decide whether team power, the team buttons and the team number appear.
 */
#include "cards/cards_content_view.h"

#include <fmt/format.h>

#include <algorithm>

#include "cards/card_utils.h"
#include "common/experimentation.h"
#include "data/user.h"
#include "res/fader.h"
#include "ui/game.h"
#include "ui/text_ext.h"

namespace App::Ui {

// False while no user is loaded, so the parts that depend on a feature stay hidden.
static bool IsFeatureOn(std::string_view feature) {
  const auto& user = Game().User;
  return user && user->HasFeature(feature);
}

void CardsContentView::Created() {
  if (TeamPowerTxt) TeamPowerTxt->Owner()->SetActive(IsFeatureOn(Experimentation::ShowTeamPower));
  for (const auto& button : {BtnNextTeam, BtnPreviousTeam}) {
    if (button) button->Owner()->SetActive(IsFeatureOn(Experimentation::MultiDecks));
  }
}

Ref<Engine::ScrollView> CardsContentView::ScrollRect() const {
  return InventoryScrollList->FindInParents<Engine::ScrollView>();
}

void CardsContentView::SetTeamTitle(int partyIndex) {
  std::string title = Lib::Ui::Translate("STR_PARTY");
  // The index starts at 0 but the title counts from 1, so index 0 gives a title ending in "1".
  TeamTitleTxt->SetText(IsFeatureOn(Experimentation::MultiDecks) ? fmt::format("{} {}", title, partyIndex + 1) : title);
}

void CardsContentView::ShowVeil(bool show) {
  // Stopping when the state already matches keeps repeated calls from restarting the fade.
  if (!Veil || Veil->Owner()->IsActiveSelf() == show) return;
  Veil->Owner()->SetActive(show);
  if (show) Lib::Ui::Fader::FadeIn(Veil, 0.15f);
}

void CardsContentView::SetInvetoryScrollToBeginning() { ScrollRect()->SetVerticalPosition(1); }

// Scrolls the collection to the card, if the collection contains it.
void CardsContentView::SetInvetoryToCard(const CardController& card) {
  for (const Ref<FactionPanel>& panel : FactionPanels) {
    std::vector<Ref<CardController>> cards = panel->GetCards();
    // Compares objects, not ids, so another controller with the same card id doesn't match.
    if (std::ranges::any_of(cards, [&](const auto& panelCard) { return panelCard == &card; }))
      ScrollRect()->SetVerticalPosition(GetScrollRelativePosition(card.Owner()->Position()));
  }
}

// Returns 1 for the top of the list and 0 for the bottom.
float CardsContentView::GetScrollRelativePosition(Vector3 worldPos) const {
  float y = InventoryScrollList->ToLocal(worldPos).y;  // 0 at the top, and negative below.
  // With content 2000 high, a card at y = -500 gives -500 / 2000 + 1 = 0.75.
  return y / ScrollRect()->Content->Size().y + 1;
}

Ref<InventorySlot> CardsContentView::FindSlot(std::string_view cardId) const {
  for (const Ref<FactionPanel>& panel : FactionPanels) {
    if (Ref<InventorySlot> slot = panel->FindSlot(cardId)) return slot;
  }
  return nullptr;
}

void CardsContentView::AddCardToInventory(CardController& card) {
  // A card whose id has no slot in any panel is ignored.
  if (Ref<InventorySlot> slot = FindSlot(card.Id())) slot->AddCard(card);
}

void CardsContentView::RemoveCardFromInventory(const CardController& card) {
  if (Ref<InventorySlot> slot = FindSlot(card.Id())) slot->RemoveCard();
}

void CardsContentView::Reset() {
  for (const Ref<FactionPanel>& panel : FactionPanels) panel->Reset();
}

}  // namespace App::Ui
