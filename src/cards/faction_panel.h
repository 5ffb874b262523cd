#pragma once

#include <string>
#include <vector>

#include "cards/inventory_slot.h"
#include "ui_common/badges.h"

namespace App::Ui {

// The cards of one faction in the collection, or all spells.
class FactionPanel final : public Engine::Component {
public:
  Ref<Engine::Label> Name;
  Ref<NotificationIconBase> NotifIcon;  // How many of its cards are new.
  std::string FactionName;              // As the game database has it; "Spells".
  Ref<Engine::Label> CardsOwnedCounter;
  RequiredRef<Engine::Object> SlotContainer;  // Where its slots lie.
  FIELDS(Name, NotifIcon, FactionName, CardsOwnedCounter, SlotContainer)

  const std::vector<Ref<InventorySlot>>& Slots() const { return slots; }
  Ref<InventorySlot> FindSlot(std::string_view cardId) const;
  std::vector<Ref<InventorySlot>> GetEmptySlots() const;  // Whose card is in the team.
  std::vector<Ref<CardController>> GetCards() const;      // Faded ones, too.

  void InitSlots(const std::vector<std::string>& cardIds, Ref<Engine::Object> slotPrefab);  // Once.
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
