#pragma once

#include <vector>

#include "cards/faction_panel.h"
#include "engine/canvas/scroll_view.h"
#include "ui/main_frame.h"

namespace App::Ui {

// The visible part of the team editor apart from the slots: the collection, the team number and the buttons for
// switching teams.
class CardsContentView final : public Lib::Ui::MainFrameMiddleView {
public:
  // Contains the panels. Cards can be dropped on its parent, "Viewport".
  RequiredRef<Engine::Object> InventoryScrollList;
  std::vector<Ref<FactionPanel>> FactionPanels;
  Ref<Engine::Label> TeamTitleTxt;
  Ref<Engine::Toggle> OnlyShowOwned;
  Ref<Engine::Label> TeamPowerTxt;
  Ref<Lib::Ui::Comp::CButton> BtnNextTeam, BtnPreviousTeam;
  Ref<Engine::Image> Veil;  // Covers the collection while one of its cards is being dragged.
  FIELDS_WITH_BASE(MainFrameMiddleView, InventoryScrollList, FactionPanels, TeamTitleTxt, OnlyShowOwned, TeamPowerTxt,
                   BtnNextTeam, BtnPreviousTeam, Veil)

  Ref<Engine::ScrollView> ScrollRect() const;
  void SetTeamTitle(int partyIndex);
  void ShowVeil(bool show);
  void SetInvetoryScrollToBeginning();
  void SetInvetoryToCard(const CardController& card);

  Ref<InventorySlot> FindSlot(std::string_view cardId) const;
  void AddCardToInventory(CardController& card);
  void RemoveCardFromInventory(const CardController& card);
  void Reset();

  void Created() override;

private:
  float GetScrollRelativePosition(Vector3 worldPos) const;
};

}  // namespace App::Ui
