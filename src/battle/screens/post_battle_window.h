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
  Ref<Engine::Label> PlayerName, TrophiesLabel, Label;  // The last one only says who won.
  Ref<Engine::Object> TrophiesPanel, WinnerLabelContainer, Dazed;
  std::vector<Ref<Engine::Object>> SlotsGos;  // The first child of each is its crown.
  Ref<SummonerStage> Summoner;
  FIELDS(Required(PlayerName), Required(TrophiesLabel), Required(Label), Required(TrophiesPanel),
         Required(WinnerLabelContainer), Required(Dazed), Required(SlotsGos), Required(Summoner))

  void Init(const std::string& name, int trophies);
  void SetTitle(const std::string& text);  // Empty hides it. It is shown with the WinnerLabelContainer.
  void Feel(bool hasWon);                  // Else they are dazed.
  Engine::Routine SetCrownsWithAnimation(int crowns, float delay, bool withBells);
};

class PostBattleView final : public Lib::Ui::Window {
public:
  Ref<Lib::Ui::Comp::CButton> OkButton, RematchButton;
  Ref<Engine::Label> TitleLabel, LblLoseHint;
  Ref<Engine::Object> PnlButtons, PnlLoseHint, WonScene, LostScene, DrawScene;
  Ref<Engine::Object> WinnerFXContainer;  // It comes when all crowns are there.
  Ref<Engine::Animator> MainAnimator;     // Plays "PostBattleScreen".
  FIELDS_AFTER(Window, Required(OkButton), Required(RematchButton), Required(TitleLabel), Required(LblLoseHint),
               Required(PnlButtons), Required(PnlLoseHint), Required(WonScene), Required(LostScene),
               Required(DrawScene), Required(WinnerFXContainer), MainAnimator)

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
    Usr::Data::CustomizationConfig EnemyLook;
    std::string EnemyName = "Enemy";
    bool HasEggs = false;  // Crowns counted in this battle.
    std::function<void()> ContinueAction, RematchAction;
  };

  Ref<ScoreItem> PlayerScoreItem, EnemyScoreItem;
  float InitialDelay = 0.1f, AfterMainAnimationDelay = 0.2f;  // Seconds, as the others.
  float CrownsDelay = 0.2f, PlayerEnemyCrownsDelay = 0.3f;
  float WinnerLabelDelay = 0.1f, WinneFXDelay = 0.3f;
  FIELDS_AFTER(WindowController, Required(PlayerScoreItem), Required(EnemyScoreItem), InitialDelay,
               AfterMainAnimationDelay, CrownsDelay, PlayerEnemyCrownsDelay, WinnerLabelDelay, WinneFXDelay)

  using WindowController::Init;
  void Init(const std::any& param) override;
  void Created() override;

private:
  void InitTitles();
  void ShowSides();
  void GatherFriends();
  Engine::Routine Cheer();
  bool IsPveBattle() const;
  Engine::Routine StartAnimatedIntro();

  Params param;
  Ref<PostBattleView> view;
  std::vector<Ref<CardSpriteLoader>> friends;  // Units who cheer beside the player.
};

}  // namespace App::Ui
