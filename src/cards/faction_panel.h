#pragma once

#include <string>
#include <vector>

#include "cards/inventory_slot.h"
#include "ui_common/badges.h"

namespace App::Ui {

// A panel in the collection. Contains the cards of one faction, or all spells.
class FactionPanel final : public Engine::Component {
public:
  Ref<Engine::Label> Name;
  Ref<NotificationIconBase> NotifIcon;  // Shows how many of the cards are new.
  std::string FactionName;              // The faction's name in the game database, or "Spells".
  Ref<Engine::Label> CardsOwnedCounter;
  RequiredRef<Engine::Object> SlotContainer;
  FIELDS(Name, NotifIcon, FactionName, CardsOwnedCounter, SlotContainer)

  const std::vector<Ref<InventorySlot>>& Slots() const { return slots; }
  Ref<InventorySlot> FindSlot(std::string_view cardId) const;
  std::vector<Ref<InventorySlot>> GetEmptySlots() const;  // Slots whose card is in the team.
  std::vector<Ref<CardController>> GetCards() const;      // Includes the faded copies of cards that are in the team.

  // Creates a slot for each card. Only the first call has an effect.
  void InitSlots(const std::vector<std::string>& cardIds, Ref<Engine::Object> slotPrefab);
  void AddCard(CardController& card);
  void RemoveCard(const CardController& card);
  void RefreshPanel(bool onlyOwned);
  void ShowNotif(int count) {
    if (NotifIcon) NotifIcon->Show(count);
  }
  void SetName(std::string_view text) { Name->SetText(text); }
  void Show() { Owner()->SetActive(true); }
  void Hide() { Owner()->SetActive(false); }
  void Reset();

  void Destroyed() override;

private:
  void AddSlot(const Ref<Engine::Object>& slotPrefab, const std::string& cardId);
  void FilterByOwned(bool onlyOwned);
  void HandleCardCounter();

  bool initialized = false;
  std::vector<Ref<InventorySlot>> slots;
};

}  // namespace App::Ui
