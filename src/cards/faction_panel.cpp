/*
 * Keeps the slots of one group of cards. InitSlots has to run first, because it creates one slot
 * per card id and the other methods work on those slots. A slot stays in place when its card
 * leaves, so the card can return to it by id. RefreshPanel then applies the ownership filter and
 * updates the counter.
 */
#include "cards/faction_panel.h"

#include <fmt/format.h>

#include <algorithm>

#include "res/resource_manager.h"

namespace App::Ui {

// Returns whether the player owns the slot's card. A slot is only empty while its card is in the team.
static bool IsOwned(const Ref<InventorySlot>& slot) { return !slot->Card() || slot->Card()->Owned(); }

Ref<InventorySlot> FactionPanel::FindSlot(std::string_view cardId) const {
  auto found = std::ranges::find_if(slots, [&](const auto& slot) { return slot->Id == cardId; });
  return found == slots.end() ? nullptr : *found;
}

std::vector<Ref<InventorySlot>> FactionPanel::GetEmptySlots() const {
  std::vector<Ref<InventorySlot>> emptySlots;
  std::ranges::copy_if(slots, std::back_inserter(emptySlots), [](const auto& slot) { return !slot->Card(); });
  return emptySlots;
}

std::vector<Ref<CardController>> FactionPanel::GetCards() const {
  std::vector<Ref<CardController>> cards;
  for (const Ref<InventorySlot>& slot : slots) {
    // Slots with no visible card are left out, so the result can be shorter than the slot list.
    if (Ref<CardController> card = slot->GetVisibleCard()) cards.push_back(card);
  }
  return cards;
}

void FactionPanel::InitSlots(const std::vector<std::string>& cardIds, Ref<Engine::Object> slotPrefab) {
  if (initialized) return;
  for (const std::string& id : cardIds) AddSlot(slotPrefab, id);
  if (cardIds.empty()) Hide();
  // Set even for an empty list, so a later call with ids adds nothing to a panel that started
  // empty.
  initialized = true;
}

void FactionPanel::AddSlot(const Ref<Engine::Object>& slotPrefab, const std::string& cardId) {
  Ref<Engine::Object> object = Lib::Res::ResourceManager::Current()->Instantiate(slotPrefab);
  object->SetParent(SlotContainer, Engine::KeepTransform::Local);
  object->SetLocalScale(1);
  object->Name = "Slot_" + cardId;
  Ref<InventorySlot> slot = slots.emplace_back(object->Get<InventorySlot>());
  // FindSlot compares this id, so cards can't be placed in the slot before it is set.
  slot->Id = cardId;
}

void FactionPanel::AddCard(CardController& card) {
  if (Ref<InventorySlot> slot = FindSlot(card.Id())) slot->AddCard(card);
}

void FactionPanel::RemoveCard(const CardController& card) {
  if (Ref<InventorySlot> slot = FindSlot(card.Id())) slot->RemoveCard();
}

void FactionPanel::RefreshPanel(bool onlyOwned) {
  FilterByOwned(onlyOwned);
  HandleCardCounter();
}

void FactionPanel::FilterByOwned(bool onlyOwned) {
  bool isAnyShown = false;
  for (const Ref<InventorySlot>& slot : slots) {
    // An empty slot counts as owned and so stays visible under the filter.
    bool isShown = !onlyOwned || IsOwned(slot);
    slot->Owner()->SetActive(isShown);
    isAnyShown |= isShown;
  }
  // This only hides the panel. Once hidden, it needs a call to Show to reappear, even if a later
  // filter lets slots through.
  if (!isAnyShown) Hide();
}

void FactionPanel::HandleCardCounter() {
  // Ignores the filter. With 10 slots, 6 holding owned cards, 1 empty and 3 holding unowned cards,
  // the text is "7/10".
  if (CardsOwnedCounter)
    CardsOwnedCounter->SetText(fmt::format("{}/{}", std::ranges::count_if(slots, IsOwned), slots.size()));
}

void FactionPanel::Reset() {
  // The slots are reset but kept, which is why InitSlots doesn't need to create them again.
  for (const Ref<InventorySlot>& slot : slots) slot->Reset();
  ShowNotif(0);
}

void FactionPanel::Destroyed() {
  for (const Ref<InventorySlot>& slot : slots) {
    if (slot) slot->Destroy();
  }
}

}  // namespace App::Ui
