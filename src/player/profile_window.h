#pragma once

#include "player/summoner_stage.h"
#include "ui/event.h"
#include "ui/window.h"
#include "ui_common/small_widgets.h"

namespace App::Ui {

// Who the player is: their summoner, name and level, what they did so far, and the ways to change how others see them.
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
  void Init(const std::any& param) override;

private:
  void ShowStats();
  void SetName();
  void OnEventReceived(const Lib::Ui::Evt::Event& event);
  void UseFcbPhotoClick(SwitchController& photo);
};

}  // namespace App::Ui
