/*
 * Declares a window controller that holds references to the widgets of a profile screen: a
 * SummonerStage for the figure, buttons, a switch, labels, an experience bar and a few optional
 * objects. The widget members are named a second time in the FIELDS_WITH_BASE list along with the
 * base class, so a widget that is added, renamed or removed has to be changed in both places.
 */
#pragma once

#include "player/summoner_stage.h"
#include "ui/event.h"
#include "ui/window.h"
#include "ui_common/small_widgets.h"

namespace App::Ui {

// The player's profile: summoner, name, level and statistics, with buttons to change how others see the player.
class ProfileController final : public Lib::Ui::WindowController {
public:
  using Button = Ref<Lib::Ui::Comp::CButton>;
  using Label = Ref<Engine::Label>;

  RequiredRef<SummonerStage> Summoner;
  Button BtnPromoCode, BtnInvite, BtnChangeName, BtnRewardLog, BtnCustomize;
  Ref<SwitchController> BtnUseFcbPhoto;
  Label LblName, LblLevel, LblAccountIDNumber, LblUnitKillsCnt, LblPvpBattlesWonCnt, LblCardsObtainedCnt, LblXP, LblHP,
      LblAttack;
  Ref<Engine::Image> ImgXpBarFill;
  Ref<Engine::Object> VipBadge;
  Ref<Engine::Object> AttackRow;
  FIELDS_WITH_BASE(WindowController, Summoner, BtnPromoCode, BtnInvite, BtnChangeName, BtnRewardLog, BtnCustomize,
                   BtnUseFcbPhoto, LblName, LblLevel, LblAccountIDNumber, LblUnitKillsCnt, LblPvpBattlesWonCnt,
                   LblCardsObtainedCnt, LblXP, LblHP, LblAttack, ImgXpBarFill, VipBadge, AttackRow)

  void Created() override;
  using WindowController::Init;
  // Declaring this override alone would hide any other Init of the base class, so the using
  // declaration above keeps those callable on this type.
  void Init(const std::any& param) override;

private:
  void ShowStats();
  void ShowName();
  void OnEventReceived(const Lib::Ui::Evt::Event& event);
  void UseFcbPhotoClick(SwitchController& photoSwitch);
};

}  // namespace App::Ui
