#include "play.h"

#include <algorithm>
#include <random>

#include "battle/scenario/scenario.h"
#include "battle/sim/ai/placement_evaluator.h"
#include "battle/sim/processors/target_memory.h"
#include "battle/skills/skill_factory.h"

using namespace App::Battle;

namespace {

// Likes no card better than others: it picks one of its hand, waits until it can pay, and plays it.
class FairPlayer {
public:
  FairPlayer(BattleLogic& battle, int summoner, int seed)
      : battle(battle), summoner(summoner), random(static_cast<unsigned>(seed)) {}

  void Think() {
    const auto& hand = battle.GetBattleModel(summoner)->Hand().Visible();
    if (!next) next = hand[random() % hand.size()];
    if (!next->Available()) return;
    if (!battle.Lookup.EffectStats.Has(next->Entity)) next->Use();
    else Aim();
    next = nullptr;
  }

private:
  // Spells come where most are fighting, and only for two or more.
  void Aim() {
    if (!battle.Lookup.Stats[next->Entity]->EffectOnly) {
      AISM::PlacementEvaluator place(battle.Lookup, next->Entity);
      place.Evaluate(battle.Lookup.TargetMemory->GetAllTargets(-30, 30, &unitsOnly));
      if (place.Weight > 0) next->InternalUse(place.BestPosition);
      return;
    }
    const EffectStats& spell = *battle.Lookup.EffectStats[next->Entity];
    CombatSide side = battle.Lookup.Team[summoner];
    if (spell.Friendly) side = FlipSide(side);
    auto reached = [&](float position, float range) {
      return battle.Lookup.TargetMemory->GetAllTargetsFor(side, position, range, &unitsOnly);
    };
    std::ptrdiff_t most = 1;
    float best = 0;
    for (int unit : reached(0, 30)) {
      auto beside = reached(battle.Lookup.Position[unit], spell.Range);
      auto fighting = std::ranges::count_if(beside, [&](int other) { return !battle.Lookup.Moving.Has(other); });
      if (fighting <= most) continue;
      most = fighting;
      best = battle.Lookup.Position[unit];
    }
    if (most > 1) next->InternalUse(best);
  }

  const Skills::FilterUnitOnly unitsOnly;
  BattleLogic& battle;
  const int summoner;
  std::minstd_rand random;
  BattleUiButtonModel* next = nullptr;
};

// Plays as the game's own mind does, but with a habit of people: it saves energy and spends it at once, so that its
// cards arrive together. Only foes near its summoner don't wait for that.
class PatientPlayer {
public:
  explicit PatientPlayer(BattleLogic& battle) : battle(battle) {}

  void Think() {
    const auto& energy = battle.GetBattleModel(battle.PlayerId)->Energy();
    float full = energy.CurrentCharge / static_cast<float>(energy.MaxCharge);
    if (full >= enough) isSpending = true;
    else if (full < spent) isSpending = false;
    battle.SetAutoplay(isSpending || IsThreatened());
  }

private:
  static constexpr float enough = 0.8F, spent = 0.25F, near = 6;

  bool IsThreatened() const {
    auto foes = battle.Lookup.TargetMemory->EnemySortedPositions();
    return !foes.empty() && foes.front().Position < battle.Lookup.Position[battle.PlayerId] + near;
  }

  BattleLogic& battle;
  bool isSpending = false;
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
  PatientPlayer person(battle);
  constexpr int longest = 600'000;
  while (!battle.GameOver && battle.PlayTime < longest) {
    battle.Update(BattleLogic::FRAME_LIMIT_MS);
    if (battle.GameOver) break;
    if (!isFair) {
      person.Think();
      continue;
    }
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
