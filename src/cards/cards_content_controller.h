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

// The lobby's section "CardsContent": the player's team and, beside it, every card of the game. Cards are dragged from
// one to the other. Whatever the player could leave like that is saved at once: the game may be closed at any moment.
class CardsContentController final : public Lib::Ui::MainFrameMiddleController {
public:
  std::vector<Ref<SlotController>> Slots;
  FIELDS(Slots)

  bool OnlyShowOwned = false;
  int CurrentTeam = 0;  // The one in the slots. The profile learns of it when the team is saved.
  const std::vector<Ref<CardController>>& Inventory() const { return inventory; }
  const std::vector<Ref<FactionPanel>>& FactionPanels() const { return view->FactionPanels; }
  CardsContentView& CardsView() const { return *view; }

  // Where cards lie.
  void AddCardToTeam(CardController& card, Ref<SlotController> slot = nullptr);  // None is the first free one.
  void AddCardToInventory(CardController& card);
  void PopCardFromInventory(CardController& card);
  Ref<SlotController> PopCardFromTeam(CardController& card);  // Where it lay.
  Ref<CardController> GetCardInSlot(int slotId) const;
  Ref<CardController> GetCardInTeam(std::string_view cardId) const;
  std::vector<Ref<InventorySlot>> GetInventorySlots() const;
  void ScrollToCard(const CardController& card) { view->SetInvetoryToCard(card); }
  void ShowInUse(InventorySlot& slot);  // A faded twin of the slot's card, which is in the team.

  // Saving.
  CardUtils::Team GetUnitsFromSlots() const;
  bool HasTeamChanged() const;
  std::vector<std::vector<std::string>> GetTeamsForSave(const CardUtils::Team& slots) const;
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
  void OnDrop(Lib::Ui::DropComponent& place, Ref<Engine::Object> copy, Lib::Ui::DragComponent& drag);
  void MoveToSlot(Ref<SlotController> slot, Engine::Object& copy, Lib::Ui::DragComponent& drag);
  void MoveIntoTeam(CardController& card, SlotController& slot, Engine::Object& copy);
  void SelectSlot(Ref<SlotController> selected);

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
  Vector3 hand;  // Where the finger last was with a card.
  int lastSave = 0;
  TeamSwitcher teamSwitcher{*this};
};

}  // namespace App::Ui
