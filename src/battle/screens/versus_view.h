#pragma once

#include <string>
#include <vector>

#include "battle/screens/difficulty_meter.h"
#include "data/reward.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "kit/watch_ad_button.h"
#include "player/player_icon.h"
#include "player/summoner_stage.h"
#include "ui/window.h"

namespace App::Ui {

// All that is seen before a fight: two summoners face each other with their teams.
class VersusWindowView final : public Lib::Ui::Window {
public:
  // One of the two.
  struct Side {
    Must<Engine::Label> Name, Level, Power;
    Ref<Engine::Object> VipBadge;
    Ref<SummonerStage> Summoner;
    FIELDS(Name, Level, Power, VipBadge, Summoner)
  };

  Side Player, Enemy;
  Ref<UiEnemyIconController> EnemyIconCntr;

  Must<Lib::Ui::Comp::CButton> BattleButton;
  Must<Engine::Label> BattleText;
  Must<Engine::Image> BattleLoadingImage;
  std::vector<Ref<Engine::Animator>> FightButtonAnimators;
  Ref<Engine::Object> FightButtonEffectsContainer;  // It calls for a press.

  Must<Lib::Ui::Comp::CBackButton> BtnBack;
  Must<Lib::Ui::Comp::CButton> NextTeamButton, PreviousTeamButton, TeamManagementBtn;
  Must<Engine::Label> PlayerTeamTxt;

  Must<Engine::Object> TitleBanner;
  Must<Engine::Label> MainTitle, SubTitle;
  Must<DifficultyMeterWidget> DifficultyMeter;

  Must<Engine::Object> ChangeOpponentPanel;
  Must<Lib::Ui::Comp::CButton> ChangeOpponentBtn;
  Must<Engine::Label> ChangeOpponentResValue;
  Must<Engine::Object> ChangeOpponentCoinsImage, ChangeOpponentGemsImage;
  Must<WatchAdButton> WatchAdBtn;
  FIELDS_AFTER(Window, Player, Enemy, EnemyIconCntr, BattleButton, BattleText, BattleLoadingImage, FightButtonAnimators,
               FightButtonEffectsContainer, BtnBack, NextTeamButton, PreviousTeamButton, TeamManagementBtn,
               PlayerTeamTxt, TitleBanner, MainTitle, SubTitle, DifficultyMeter, ChangeOpponentPanel, ChangeOpponentBtn,
               ChangeOpponentResValue, ChangeOpponentCoinsImage, ChangeOpponentGemsImage, WatchAdBtn)

  void SetTeamTitle(int partyIndex);
  void ShowTitleBanner(const std::string& mainTitle, const std::string& subTitle);
  void HideTitleBanner() { TitleBanner->SetActive(false); }
  void ShowChangeOpponent() { ChangeOpponentPanel->SetActive(true); }
  void SetChangeOpponentCost(const Db::Cost& cost);
  void SetTeamButtonsEnabled(bool enabled);
  void SetFightButtonEffectsActive(bool active) { fightButtonEffectsDisabled = !active; }
  void SwitchFightButtonToLoading();
  void Reset();

  using Window::Init;
  void Init(const std::any& param) override;
  void Created() override;
  void Late() override;

private:
  bool fightButtonEffectsDisabled = false;
};

}  // namespace App::Ui
