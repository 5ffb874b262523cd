#include "play.h"

#include <random>

#include "battle/scenario/scenario.h"
#include "battle/sim/ai/placement_evaluator.h"
#include "battle/sim/processors/target_memory.h"
#include "battle/skills/skill_factory.h"

using namespace App::Battle;

namespace {

// Likes no card better than others: it picks one of its hand, waits until it can pay, and plays it where it does most.
class FairPlayer {
public:
  FairPlayer(BattleLogic& battle, int summoner, int seed)
      : battle(battle), summoner(summoner), random(static_cast<unsigned>(seed)) {}

  void Think() {
    const auto& hand = battle.GetBattleModel(summoner)->Hand().Visible();
    if (!next || battle.PlayTime > patience) {
      next = hand[random() % hand.size()];
      patience = battle.PlayTime + 15'000;
    }
    if (!next->Available()) return;
    if (!battle.Lookup.EffectStats.Has(next->Entity)) next->Use();
    else if (!Aim()) return;
    next = nullptr;
  }

private:
  // Spells wait for two whom they can reach.
  bool Aim() {
    AISM::PlacementEvaluator place(battle.Lookup, next->Entity);
    const auto& memory = *battle.Lookup.TargetMemory;
    const EffectStats& spell = *battle.Lookup.EffectStats[next->Entity];
    Skills::FilterUnitOnly unitsOnly;
    if (battle.Lookup.IsUnit(next->Entity)) {
      place.Evaluate(memory.GetAllTargets(-30, 30, &unitsOnly));
      if (place.Weight == 0) return false;
    } else {
      CombatSide side = battle.Lookup.Team[summoner];
      if (spell.Friendly) side = FlipSide(side);
      place.Evaluate(memory.GetAllTargetsFor(side, 0, 30, &unitsOnly));
      if (memory.GetAllTargetsFor(side, place.BestPosition, spell.Range, &unitsOnly).Size() < 2) return false;
    }
    next->InternalUse(place.BestPosition);
    return true;
  }

  BattleLogic& battle;
  const int summoner;
  std::minstd_rand random;
  BattleUiButtonModel* next = nullptr;
  int patience = 0;  // When it has waited long enough for a chance.
};

}  // namespace

MissionRecordData PlayBattle(const Db::Data& data, const Db::CustomSettings& rules, int seed,
                             const std::function<void(BattleConfig&)>& prepare) {
  BattleConfig config(data, rules, seed);
  prepare(config);
  bool isFair = config.Mode == BattleModes::Validation;
  NoPictures pictures;
  BattleHost host{.Visuals = pictures, .Skills = std::make_unique<Skills::SkillFactory>(), .AutoPlay = !isFair};
  BattleLogic battle(std::move(config), std::move(host));
  battle.InitEntities();
  FairPlayer left(battle, battle.PlayerId, seed * 2), right(battle, battle.EnemyId, seed * 2 + 1);
  constexpr int longest = 600'000;
  while (!battle.GameOver && battle.PlayTime < longest) {
    battle.Update(BattleLogic::FRAME_LIMIT_MS);
    if (!isFair || battle.GameOver) continue;
    left.Think();
    right.Think();
  }
  return battle.Recording.Record;
}

double Win(const MissionRecordData& record) {
  const MissionRecordEvent& last = record.Events.back();
  if (last.EventType != MissionRecordEventTypes::PlayerDeath) return 0.5;
  return last.Side == CombatSide::Enemy;
}

int Seconds(const MissionRecordData& record) { return record.Events.back().Time / 1000; }
