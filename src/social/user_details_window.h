#pragma once

#include "cards/slot_controller.h"
#include "player/player_icon.h"
#include "social/clan_info_data.h"
#include "ui/event.h"
#include "ui/window.h"

namespace App::Ui {

// Shows a player's public data, such as their name, level, summoner and team. If the window was opened from the current
// player's own clan, the clan's leader can kick the displayed member. If it was opened from a leaderboard, a button
// opens the displayed player's clan.
class UserDetailsWindowController final : public Lib::Ui::WindowController {
public:
  struct Params {
    Usr::Data::UserInfo Info;
    Ui::OpenFrom OpenFrom = OpenFrom::CLANS;
    bool AmIClanLeader = false;  // True if the current player leads the displayed member's clan.
  };

  using Label = Ref<Engine::Label>;

  std::vector<Ref<SlotController>> Slots;
  RequiredRef<Engine::Label> PlayerNameTxt, PlayerLevelTxt, PlayerTeamPowerTxt, PlayerTrophiesTxt;
  RequiredRef<Engine::Object> VipBadge;
  RequiredRef<UiEnemyIconController> Portrait;
  RequiredRef<Engine::Object> PnlClan;
  RequiredRef<Lib::Ui::Comp::CButton> BtnClanInfo, BtnKickFromClan, BtnClose;
  FIELDS_WITH_BASE(WindowController, Required(Slots), PlayerNameTxt, PlayerLevelTxt, PlayerTeamPowerTxt,
                   PlayerTrophiesTxt, VipBadge, Portrait, PnlClan, BtnClanInfo, BtnKickFromClan, BtnClose)

  void Created() override;
  void Destroyed() override;
  using WindowController::Init;
  void Init(const std::any& param) override;

  // Puts the cards into the slots, and returns surplus cards to their pool. A null card leaves its slot empty. With
  // `skipEmptySlots`, null cards are skipped instead, and unused slots are hidden.
  void AddCardsSlots(const std::vector<Ref<CardController>>& cards, const std::vector<Ref<SlotController>>& slots,
                     bool skipEmptySlots);

private:
  void ShowPlayer();
  void InitClanPanel();
  void OnCardSelect(CardController& card);
  void OnUiEvent(const Lib::Ui::Evt::Event& event);
  void ReleaseCards();

  Params parameters;
};

}  // namespace App::Ui
