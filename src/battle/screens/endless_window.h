#pragma once

#include <memory>
#include <vector>

#include "battle/sim/battle_models.h"
#include "cards/unit_xp_bar.h"
#include "engine/core/animator.h"
#include "motion/custom_particle_pool.h"
#include "player/summoner_stage.h"
#include "ui/button.h"
#include "ui/window.h"

namespace App::Ui {

// "EndlessRewardWindow": can appear after a victory in the arena. Counts up the rewards, one type at a time, while
// they fly to the player. The player can then continue in the arena or leave it.
class WinEndlessController final : public Lib::Ui::WindowController {
public:
  // The counter for one type of reward: experience, coins, gems or trophies.
  struct Counter {
    RequiredRef<Engine::Object> Panel;  // Its animator has the triggers "RewardBump" and "RewardOut".
    RequiredRef<Engine::Label> Value;
    RequiredRef<Vis::CustomParticlePool> Pool;
    std::string LandSfx;
    float CountTime = 1;  // How long it takes to count up, in seconds.
    FIELDS(Panel, Value, Pool, LandSfx, CountTime)
    int Amount = 0;  // Not in FIELDS: the amount that the player gets, set by Init.
  };

  RequiredRef<SummonerStage> Summoner;
  RequiredRef<UnitXpBarController> XpBar;
  RequiredRef<Engine::Label> LblLevel;
  RequiredRef<Engine::Animator> ProfileAnimator;  // Plays "Bump" whenever a reward arrives.
  Ref<Engine::Object> LevelUpEffect;
  Counter Xp, Coins, Gems, Trophies;
  RequiredRef<Engine::Object> PnlButtons;
  RequiredRef<Lib::Ui::Comp::CButton> BtnOK, BtnMap, BtnSkipSequence;
  float BumpAnimTimer = 1.5f, FadeOutAnimTimer = 0.5f;
  FIELDS_WITH_BASE(WindowController, Summoner, XpBar, LblLevel, ProfileAnimator, LevelUpEffect, Xp, Coins, Gems,
                   Trophies, PnlButtons, BtnOK, BtnMap, BtnSkipSequence, BumpAnimTimer, FadeOutAnimTimer)

  using WindowController::Init;
  void Init(const std::any& param) override;
  void Created() override;

private:
  void SetXpBar(int gainedXp);
  void ShowLevel(int level);
  Engine::Coroutine ShowRewards();
  Engine::Coroutine CountUp(Counter& counter, bool isLast);
  Engine::Coroutine WaitUnlessSkipped(float seconds);  // Ends early when the player skips the animation.
  void SkipAnimSequence();
  void OnOkClick(bool shouldContinue);
  bool CheckIfLevelUp();
  void Leave();

  static constexpr int MaxParticles = 12;
  std::shared_ptr<const Vis::BattleResult> battleResult;
  std::vector<Counter*> counters;  // Only those with a reward.
  int tmpPlayerLevel = 0;          // The player's level before the battle.
  bool isSkipped = false;
  bool goToNextMission = false;
  bool adShown = false;
};

}  // namespace App::Ui
