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
  using Button = Ref<Lib::Ui::Comp::CButton>;

  // One of the two.
  struct Side {
    Ref<Engine::Label> Name, Level, Power;
    Ref<Engine::Object> VipBadge;
    Ref<SummonerStage> Summoner;
    FIELDS(Required(Name), Required(Level), Required(Power), VipBadge, Summoner)
  };

  Side Player, Enemy;
  Ref<UiEnemyIconController> EnemyIconCntr;

  Button BattleButton;
  Ref<Engine::Label> BattleText;
  Ref<Engine::Image> BattleLoadingImage;
  std::vector<Ref<Engine::Animator>> FightButtonAnimators;
  Ref<Engine::Object> FightButtonEffectsContainer;  // It calls for a press.

  Ref<Lib::Ui::Comp::CBackButton> BtnBack;
  Button NextTeamButton, PreviousTeamButton, TeamManagementBtn;
  Ref<Engine::Label> PlayerTeamTxt;

  Ref<Engine::Object> TitleBanner;
  Ref<Engine::Label> MainTitle, SubTitle;
  Ref<DifficultyMeterWidget> DifficultyMeter;

  Ref<Engine::Object> ChangeOpponentPanel;
  Button ChangeOpponentBtn;
  Ref<Engine::Label> ChangeOpponentResValue;
  Ref<Engine::Object> ChangeOpponentCoinsImage, ChangeOpponentGemsImage;
  Ref<WatchAdButton> WatchAdBtn;
  FIELDS_AFTER(Window, Player, Enemy, EnemyIconCntr, Required(BattleButton), Required(BattleText),
               Required(BattleLoadingImage), FightButtonAnimators, FightButtonEffectsContainer, Required(BtnBack),
               Required(NextTeamButton), Required(PreviousTeamButton), Required(TeamManagementBtn),
               Required(PlayerTeamTxt), Required(TitleBanner), Required(MainTitle), Required(SubTitle),
               Required(DifficultyMeter), Required(ChangeOpponentPanel), Required(ChangeOpponentBtn),
               Required(ChangeOpponentResValue), Required(ChangeOpponentCoinsImage), Required(ChangeOpponentGemsImage),
               Required(WatchAdBtn))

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
