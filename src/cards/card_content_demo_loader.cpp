/*
 * Builds the editor's content in two passes that share one card prefab. The first puts the current
 * team into the slots. The second creates the collection's slots panel by panel, then creates the
 * cards in the same order and matches them to slots by unit ID.
 */
#include "cards/card_content_demo_loader.h"

#include "cards/base_card_content_loader.h"

namespace App::Ui {

void CardContentDemoLoader::Load() {
  Ref<Engine::Object> cardPrefab = BaseCardContentLoader::LoadCardPrefab();
  InitTeam(cardPrefab);
  InitInventory(cardPrefab);
}

void CardContentDemoLoader::InitTeam(const Ref<Engine::Object>& cardPrefab) {
  BaseCardContentLoader::Cards team = BaseCardContentLoader::GetInitializedPlayerTeamCards(cardPrefab);
  for (size_t i = 0; i < team.size(); i++) {
    if (!team[i]) continue;
    // The saved team may have more entries than the editor has slots. Cards without a slot are
    // destroyed.
    if (i < editor.Slots.size()) editor.AddCardToTeam(*team[i], editor.Slots[i]);
    else team[i]->Destroy();
  }
}

void CardContentDemoLoader::InitInventory(const Ref<Engine::Object>& cardPrefab) {
  Ref<Engine::Object> slotPrefab = BaseCardContentLoader::LoadInventorySlotPrefab();
  std::vector<std::string> allSortedIds;
  for (const Ref<FactionPanel>& panel : editor.FactionPanels()) {
    CardUtils::Units units = CardUtils::GetUnitDefsForFactionPanel(panel->FactionName);
    CardSorter::Sort(units, CardSorter::RarityComparer(CardSorter::NameComparer()));
    std::vector<std::string> panelCardIds;
    for (const Db::UnitDefinition* unit : units) panelCardIds.push_back(unit->Id);
    // The slots must exist before the cards are handed out below, because FindSlot looks them up
    // by ID.
    panel->InitSlots(panelCardIds, slotPrefab);
    allSortedIds.insert(allSortedIds.end(), panelCardIds.begin(), panelCardIds.end());
  }
  auto [cards, cardsInUse] = BaseCardContentLoader::GetInitializedInventoryCards(cardPrefab, allSortedIds);
  // A card has no slot if the collection has no panel for its faction.
  for (const Ref<CardController>& card : cards) {
    if (editor.CardsView().FindSlot(card->Id())) editor.AddCardToInventory(*card);
    else card->Destroy();
  }
  // These units already have a card in the team, so the collection gets a faded second one.
  for (const Ref<CardController>& card : cardsInUse) {
    if (Ref<InventorySlot> slot = editor.CardsView().FindSlot(card->Id())) slot->AddInUseCard(*card);
    else card->Destroy();
  }
}

}  // namespace App::Ui
