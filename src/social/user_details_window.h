#pragma once

#include "cards/slot_controller.h"
#include "player/player_icon.h"
#include "social/clan_info_data.h"
#include "ui/event.h"
#include "ui/window.h"

namespace App::Ui {

// Another player as everybody may see them: name, level, strength, their summoner and the cards of their team. Who
// looks at a member of their own clan may send them away, if they lead it; who comes from a leaderboard can see the
// player's clan.
class UserDetailsWindowController final : public Lib::Ui::WindowController {
public:
  struct Params {
    Usr::Data::UserInfo Info;
    Ui::OpenFrom OpenFrom = OpenFrom::CLANS;
    bool AmIClanLeader = false;  // Of the clan whose member is shown.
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

  // Puts cards into slots, as far as there are any; slots that stay free are hidden when missing cards are skipped.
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
