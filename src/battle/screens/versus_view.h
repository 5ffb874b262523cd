/*
 * Holds the widgets of the versus window and the small operations on them. The controller and the
 * loader also reach into the public members directly, for example to add click handlers or set
 * labels. The state it keeps for itself is a single flag for the fight button's effects.
 */
#pragma once

#include <string>
#include <vector>

#include "battle/screens/difficulty_meter.h"
#include "data/reward.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "player/player_icon.h"
#include "player/summoner_stage.h"
#include "ui/window.h"
#include "ui_common/watch_ad_button.h"

namespace App::Ui {

// The visible parts of the versus window, where the two summoners face each other with their teams.
class VersusWindowView final : public Lib::Ui::Window {
public:
  // Both summoners use the same set of widgets, so code such as Init can loop over the two sides.
  struct Side {
    RequiredRef<Engine::Label> Name, Level, Power;
    Ref<Engine::Object> VipBadge;
    Ref<SummonerStage> Summoner;
    FIELDS(Name, Level, Power, VipBadge, Summoner)
  };

  Side Player, Enemy;
  Ref<UiEnemyIconController> EnemyIconCntr;

  RequiredRef<Lib::Ui::Comp::CButton> BattleButton;
  RequiredRef<Engine::Label> BattleText;
  // Doubles as the progress bar while the battle loads: 45 percent is a fill of 0.45.
  RequiredRef<Engine::Image> BattleLoadingImage;
  // Disabled while the battle is loading, and enabled again by Reset.
  std::vector<Ref<Engine::Animator>> FightButtonAnimators;
  // May be null, so check it before use.
  Ref<Engine::Object> FightButtonEffectsContainer;  // Draws attention to the button.

  RequiredRef<Lib::Ui::Comp::CBackButton> BtnBack;
  RequiredRef<Lib::Ui::Comp::CButton> NextTeamButton, PreviousTeamButton, TeamManagementBtn;
  RequiredRef<Engine::Label> PlayerTeamTxt;

  RequiredRef<Engine::Object> TitleBanner;
  RequiredRef<Engine::Label> MainTitle, SubTitle;
  RequiredRef<DifficultyMeterWidget> DifficultyMeter;

  // Loading an opponent hides the panel. The controller shows it during the opening animation if
  // this battle allows a change.
  RequiredRef<Engine::Object> ChangeOpponentPanel;
  RequiredRef<Lib::Ui::Comp::CButton> ChangeOpponentBtn;
  RequiredRef<Engine::Label> ChangeOpponentResValue;
  // With a price, exactly one of these is visible, to match the currency.
  RequiredRef<Engine::Object> ChangeOpponentCoinsImage, ChangeOpponentGemsImage;
  RequiredRef<WatchAdButton> WatchAdBtn;
  // Names each of the widget members above. The private flag is plain runtime state and isn't
  // listed.
  FIELDS_WITH_BASE(Window, Player, Enemy, EnemyIconCntr, BattleButton, BattleText, BattleLoadingImage,
                   FightButtonAnimators, FightButtonEffectsContainer, BtnBack, NextTeamButton, PreviousTeamButton,
                   TeamManagementBtn, PlayerTeamTxt, TitleBanner, MainTitle, SubTitle, DifficultyMeter,
                   ChangeOpponentPanel, ChangeOpponentBtn, ChangeOpponentResValue, ChangeOpponentCoinsImage,
                   ChangeOpponentGemsImage, WatchAdBtn)

  void SetTeamTitle(int partyIndex);
  void ShowTitleBanner(const std::string& mainTitle, const std::string& subTitle);
  void HideTitleBanner() { TitleBanner->SetActive(false); }
  // Only shows the panel. Its price and buttons must have been set up by the loader before.
  void ShowChangeOpponent() { ChangeOpponentPanel->SetActive(true); }
  void SetChangeOpponentCost(const Db::Cost& cost);
  void SetTeamButtonsEnabled(bool enabled);
  // Only records the wish. LateFrame does the hiding, and Reset makes the container visible again.
  void SetFightButtonEffectsActive(bool active) { fightButtonEffectsDisabled = !active; }
  void SwitchFightButtonToLoading();
  void Reset();

  using Window::Init;
  void Init(const std::any& param) override;
  void Created() override;
  void LateFrame() override;

private:
  // While true, LateFrame keeps the effects container hidden.
  bool fightButtonEffectsDisabled = false;
};

}  // namespace App::Ui
