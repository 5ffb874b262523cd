#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "battle/sim/battle_models.h"
#include "cards/card_sprite_loader.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "player/player_icon.h"
#include "player/summoner_stage.h"
#include "ui/button.h"
#include "ui/window.h"

namespace App::Ui {

// Shows one side after a battle: its name, summoner and crowns.
class ScoreItem final : public Engine::Component {
public:
  RequiredRef<Engine::Label> PlayerName, TrophiesLabel, Label;  // `Label` is the winner's title.
  RequiredRef<Engine::Object> TrophiesPanel, WinnerLabelContainer, Dazed;
  std::vector<Ref<Engine::Object>> CrownSlots;  // The first child of each slot is the crown.
  RequiredRef<SummonerStage> Summoner;
  FIELDS(PlayerName, TrophiesLabel, Label, TrophiesPanel, WinnerLabelContainer, Dazed, Required(CrownSlots), Summoner)

  void Init(const std::string& name, int trophies);
  void SetTitle(const std::string& text);  // Stays invisible until the WinnerLabelContainer is shown.
  void ShowOutcome(bool hasWon);           // Shows a happy summoner, or a dazed one if the side has lost.
  Engine::Coroutine SetCrownsWithAnimation(int crowns, float delay, bool withBells);
};

// A tile that shows one reward of a battle.
class PostBattleRewardItem final : public Engine::Component {
public:
  RequiredRef<Engine::Image> Image, Bg;
  RequiredRef<Engine::Label> Label;
  FIELDS(Image, Bg, Label)

  // With `allSlotsFull`, the chest is greyed out, because the player has no room for it.
  void ShowChest(const std::string& chestType, bool allSlotsFull);
  void ShowCoins(int count);

private:
  void SetImage(Ref<const Engine::Sprite> sprite, bool grayScale);
};

class PostBattleView final : public Lib::Ui::Window {
public:
  RequiredRef<Lib::Ui::Comp::CButton> OkButton, RematchButton;
  RequiredRef<Engine::Label> TitleLabel, LblLoseHint;
  RequiredRef<Engine::Object> PnlButtons, PnlLoseHint, RewardItems, WonScene, LostScene, DrawScene;
  RequiredRef<Engine::Object> WinnerFXContainer;  // Shown after a victory, when all crowns have appeared.
  RequiredRef<Engine::Animator> MainAnimator;     // Plays the animation "PostBattleScreen".
  FIELDS_WITH_BASE(Window, OkButton, RematchButton, TitleLabel, LblLoseHint, PnlButtons, PnlLoseHint, RewardItems,
                   WonScene, LostScene, DrawScene, WinnerFXContainer, MainAnimator)

  void SetTitle(const std::string& text);
  using Window::Init;
  void Init(const std::any& param) override;
};

// "PostBattleWindow": shows both sides with their crowns, which appear one by one, and then celebrates the winner. From
// here the player can continue or, after some defeats, try the same mission again.
class PostBattleController final : public Lib::Ui::WindowController {
public:
  struct Rewards {
    std::string ChestType;      // Empty if there is no chest.
    bool AllSlotsFull = false;  // The player has no room for the chest.
    int Coins = 0;
  };
  struct Params {
    std::shared_ptr<const Vis::BattleResult> BattleResult;
    Usr::Data::CustomizationConfig EnemyCustomization;
    std::string EnemyName = "Enemy";
    bool HasCrowns = false;  // True if the battle counted crowns.
    std::function<void()> ContinueAction, RematchAction;
    Rewards RewardItems;  // Only set in WindowSamples. After a battle, the next window shows the rewards.
  };

  RequiredRef<ScoreItem> PlayerScoreItem, EnemyScoreItem;
  RequiredRef<Engine::Object> RewardItemPrefab;               // The template of a PostBattleRewardItem.
  float InitialDelay = 0.1f, AfterMainAnimationDelay = 0.2f;  // All delays are in seconds.
  float CrownsDelay = 0.2f, PlayerEnemyCrownsDelay = 0.3f;
  float WinnerLabelDelay = 0.1f, WinneFXDelay = 0.3f;
  FIELDS_WITH_BASE(WindowController, PlayerScoreItem, EnemyScoreItem, RewardItemPrefab, InitialDelay,
                   AfterMainAnimationDelay, CrownsDelay, PlayerEnemyCrownsDelay, WinnerLabelDelay, WinneFXDelay)

  using WindowController::Init;
  void Init(const std::any& param) override;
  void Created() override;

private:
  void InitTitles();
  void ShowResultScene();
  void ShowCheeringUnits();
  void ShowRewardItems();
  // After a draw, the enemy counts as the winner.
  const Ref<ScoreItem>& Winner() const { return HasWon() ? PlayerScoreItem : EnemyScoreItem; }
  const Ref<ScoreItem>& Loser() const { return HasWon() ? EnemyScoreItem : PlayerScoreItem; }
  bool HasWon() const { return param.BattleResult->Status == Vis::ResultStatus::Won; }
  Engine::Coroutine Cheer();
  bool IsPveBattle() const;
  Engine::Coroutine StartAnimatedIntro();

  Params param;
  Ref<PostBattleView> view;
  std::vector<Ref<CardSpriteLoader>> cheeringUnits;  // The units cheering beside the player's summoner.
};

}  // namespace App::Ui
