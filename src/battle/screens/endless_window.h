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

// "EndlessRewardWindow", after a won fight in the arena: what it brought is counted up, one kind after the other, and
// flies to the player. Then one fights on, or goes home.
class WinEndlessController final : public Lib::Ui::WindowController {
public:
  // One kind of reward: experience, coins, gems or trophies.
  struct Counter {
    RequiredRef<Engine::Object> Panel;  // Its triggers are "RewardBump" and "RewardOut".
    RequiredRef<Engine::Label> Value;
    RequiredRef<Vis::CustomParticlePool> Pool;
    std::string LandSfx;
    float CountTime = 1;  // Seconds that it counts up.
    FIELDS(Panel, Value, Pool, LandSfx, CountTime)
    int Amount = 0;
  };

  RequiredRef<SummonerStage> Summoner;
  RequiredRef<UnitXpBarController> XpBar;
  RequiredRef<Engine::Label> LblLevel;
  RequiredRef<Engine::Animator> ProfileAnimator;  // Hops with all that lands.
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
  void SetXpBar(int gained);
  void ShowLevel(int level);
  Engine::Coroutine ShowRewards();
  Engine::Coroutine Count(Counter& counter, bool isLast);
  Engine::Coroutine Pause(float seconds);  // Not once the player has had enough.
  void SkipAnimSequence();
  void OnOkClick(bool next);
  bool CheckIfLevelUp();
  void Leave();

  static constexpr int MaxParticles = 12;
  std::shared_ptr<const Vis::BattleResult> battleResult;
  std::vector<Counter*> counters;  // What there is to count.
  int tmpPlayerLevel = 0;          // Before the battle.
  bool isSkipped = false;
  bool goToNextMission = false;
  bool adShown = false;
};

}  // namespace App::Ui
