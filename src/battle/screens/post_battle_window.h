#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "battle/sim/battle_models.h"
#include "cards/card_sprite_loader.h"
#include "engine/canvas/label.h"
#include "player/player_icon.h"
#include "player/summoner_stage.h"
#include "ui/button.h"
#include "ui/window.h"

namespace App::Ui {

// One side of a battle that is over: who it was, and the crowns that they won.
class ScoreItem final : public Engine::Component {
public:
  RequiredRef<Engine::Label> PlayerName, TrophiesLabel, Label;  // The last one only says who won.
  RequiredRef<Engine::Object> TrophiesPanel, WinnerLabelContainer, Dazed;
  std::vector<Ref<Engine::Object>> CrownSlots;  // The first child of each is its crown.
  RequiredRef<SummonerStage> Summoner;
  FIELDS(PlayerName, TrophiesLabel, Label, TrophiesPanel, WinnerLabelContainer, Dazed, Required(CrownSlots), Summoner)

  void Init(const std::string& name, int trophies);
  void SetTitle(const std::string& text);  // Empty hides it. It is shown with the WinnerLabelContainer.
  void ShowOutcome(bool hasWon);           // Else they are dazed.
  Engine::Coroutine SetCrownsWithAnimation(int crowns, float delay, bool withBells);
};

class PostBattleView final : public Lib::Ui::Window {
public:
  RequiredRef<Lib::Ui::Comp::CButton> OkButton, RematchButton;
  RequiredRef<Engine::Label> TitleLabel, LblLoseHint;
  RequiredRef<Engine::Object> PnlButtons, PnlLoseHint, WonScene, LostScene, DrawScene;
  RequiredRef<Engine::Object> WinnerFXContainer;  // It comes when all crowns are there.
  RequiredRef<Engine::Animator> MainAnimator;     // Plays "PostBattleScreen".
  FIELDS_WITH_BASE(Window, OkButton, RematchButton, TitleLabel, LblLoseHint, PnlButtons, PnlLoseHint, WonScene,
                   LostScene, DrawScene, WinnerFXContainer, MainAnimator)

  void SetTitle(const std::string& text);
  using Window::Init;
  void Init(const std::any& param) override;
};

// "PostBattleWindow": both sides and their crowns, which appear one by one, and then the winner is cheered. From here
// one goes on, or tries the same mission again.
class PostBattleController final : public Lib::Ui::WindowController {
public:
  struct Params {
    std::shared_ptr<const Vis::BattleResult> BattleResult;
    Usr::Data::CustomizationConfig EnemyCustomization;
    std::string EnemyName = "Enemy";
    bool HasCrowns = false;  // Crowns counted in this battle.
    std::function<void()> ContinueAction, RematchAction;
  };

  RequiredRef<ScoreItem> PlayerScoreItem, EnemyScoreItem;
  float InitialDelay = 0.1f, AfterMainAnimationDelay = 0.2f;  // Seconds, as the others.
  float CrownsDelay = 0.2f, PlayerEnemyCrownsDelay = 0.3f;
  float WinnerLabelDelay = 0.1f, WinneFXDelay = 0.3f;
  FIELDS_WITH_BASE(WindowController, PlayerScoreItem, EnemyScoreItem, InitialDelay, AfterMainAnimationDelay,
                   CrownsDelay, PlayerEnemyCrownsDelay, WinnerLabelDelay, WinneFXDelay)

  using WindowController::Init;
  void Init(const std::any& param) override;
  void Created() override;

private:
  void InitTitles();
  void ShowSides();
  void GatherFriends();
  Engine::Coroutine Cheer();
  bool IsPveBattle() const;
  Engine::Coroutine StartAnimatedIntro();

  Params param;
  Ref<PostBattleView> view;
  std::vector<Ref<CardSpriteLoader>> friends;  // Units who cheer beside the player.
};

}  // namespace App::Ui
