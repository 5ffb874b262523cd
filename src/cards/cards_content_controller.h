#pragma once

#include <string>
#include <vector>

#include "cards/card_utils.h"
#include "cards/cards_content_view.h"
#include "cards/slot_controller.h"
#include "cards/team_switcher.h"
#include "ui/drag.h"
#include "ui/event.h"

namespace App::Ui {

// The team editor, which is the lobby section "CardsContent". Players drag cards between their team and the collection,
// which contains all cards in the game. Every change that results in a valid team is saved immediately, because the
// game may be closed at any moment.
class CardsContentController final : public Lib::Ui::MainFrameMiddleController {
public:
  std::vector<Ref<SlotController>> Slots;
  FIELDS(Slots)

  bool OnlyShowOwned = false;
  // The index of the team shown in the slots. After switching teams, the profile keeps the old index until the team has
  // been saved.
  int CurrentTeam = 0;
  const std::vector<Ref<FactionPanel>>& FactionPanels() const { return view->FactionPanels; }
  CardsContentView& CardsView() const { return *view; }

  // Moving and finding cards
  void AddCardToTeam(CardController& card, Ref<SlotController> slot = nullptr);  // Null for the first free slot.
  void AddCardToInventory(CardController& card);
  void PopCardFromInventory(CardController& card);
  Ref<SlotController> PopCardFromTeam(CardController& card);  // Returns the slot that contained the card.
  Ref<CardController> GetCardInSlot(int slotId) const;
  Ref<CardController> GetCardInTeam(std::string_view cardId) const;
  std::vector<Ref<InventorySlot>> GetInventorySlots() const;
  void ScrollToCard(const CardController& card) { view->SetInvetoryToCard(card); }
  void ShowInUse(InventorySlot& slot);  // Shows a faded copy of the slot's card, which is in the team.

  // Saving the team
  CardUtils::Team GetUnitsFromSlots() const;
  bool HasTeamChanged() const;
  std::vector<std::vector<std::string>> GetTeamsForSave(const CardUtils::Team& currentTeam) const;
  void CheckForSave();
  void SaveIfComplete();

  void Load() override;
  void Open() override;
  void Refresh() override;
  void OnButtonPress(Lib::Ui::MainFrameButton&) override { CheckForSave(); }
  bool CanClose() override;
  void ShowCantCloseMessage() override;
  void Close() override;
  void Reset() override;
  void LanguageChanged(const std::string&) override {
    if (!inventory.empty()) Refresh();
  }
  void Created() override;

private:
  void OnCardSelect(CardController& card);
  void MakeDraggable(CardController& card);
  void OnDragStarted(Lib::Ui::DragComponent& drag, const Engine::PointerEvent& event);
  void OnDrag(Lib::Ui::DragComponent& drag, const Engine::PointerEvent& event);
  void OnDragFinished(Lib::Ui::DragComponent& drag, const Engine::PointerEvent& event);
  void OnDrop(Lib::Ui::DropComponent& dropArea, Ref<Engine::Object> copy, Lib::Ui::DragComponent& drag);
  void MoveToSlot(Ref<SlotController> slot, Engine::Object& copy, Lib::Ui::DragComponent& drag);
  void MoveWithinTeam(CardController& card, Ref<SlotController> slot);
  void MoveIntoTeam(CardController& card, SlotController& slot, Engine::Object& copy);
  void SelectSlot(Ref<SlotController> selected);  // Highlights only this slot, or no slot if `selected` is null.

  void RefreshTeam();
  void RefreshInventory();
  void OnUnitsAdded(const std::vector<std::string>& unitIds);
  void OnUnitLeveledUp(const Lib::Ui::Evt::Event& event);
  void SetAsSeen(CardController& card);
  void SetInventoryNotifications();
  void ToggleChanged(bool onlyOwned);
  Engine::Coroutine SelectImportantCard();

  Ref<CardsContentView> view;
  std::vector<Ref<CardController>> inventory;
  Vector3 dragPosition;  // The last position of the dragged card.
  int lastSave = 0;      // The number of the latest request to save the team.
  TeamSwitcher teamSwitcher{*this};
};

}  // namespace App::Ui
