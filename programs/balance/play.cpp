#include "play.h"

#include <algorithm>
#include <cstdlib>
#include <optional>
#include <random>
#include <thread>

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
      : battle(battle), summoner(summoner), random(unsigned(seed)) {}

  void Think() {
    const auto& hand = battle.GetBattleModel(summoner)->Hand().Visible();
    if (!next && !hand.empty()) next = hand[random() % hand.size()];
    if (next && next->Available()) Play();
  }

  void PlayWhatIsLit() {
    auto hand = battle.GetBattleModel(summoner)->Hand().Visible();
    std::erase_if(hand, [](const BattleUiButtonModel* card) { return !card->Available(); });
    if (hand.empty()) return;
    next = hand[random() % hand.size()];
    Play();
  }

private:
  void Play() {
    if (!battle.Lookup.EffectStats.Has(next->Entity)) next->Use();
    else Aim();
    next = nullptr;
  }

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
    float full = energy.CurrentCharge / float(energy.MaxCharge);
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

// Looks around before each card, and every fifth is just one that has lit up.
class Beginner {
public:
  Beginner(BattleLogic& battle, int seed, int look)

      : battle(battle), whim(battle, battle.PlayerId, seed), random(unsigned(seed)), next(look) {
    battle.GetBattleModel(battle.PlayerId)->OnButtonUsed.Add([this, look](int) {
      played++;
      next = this->battle.PlayTime + look + int(random()) % look;
    });
  }

  void Think() {
    bool isLooking = battle.PlayTime < next, hasWhim = played % 5 == 4;
    battle.SetAutoplay(!isLooking && !hasWhim);
    if (!isLooking && hasWhim) whim.PlayWhatIsLit();
  }

private:
  BattleLogic& battle;
  FairPlayer whim;
  std::minstd_rand random;
  int played = 0, next;
};

}  // namespace

int Threads() {
  const char* jobs = std::getenv("JOBS");
  return std::max(1, jobs ? std::atoi(jobs) : int(std::thread::hardware_concurrency()));
}

MissionRecordData PlayBattle(const Db::Data& data, const Db::CustomSettings& rules, int seed,
                             const std::function<void(BattleConfig&)>& prepare, int look,
                             const std::function<void(BattleLogic&)>& watch) {
  BattleConfig config(data, rules, seed);
  prepare(config);
  bool isFair = config.Mode == BattleModes::Validation;
  NoPictures pictures;
  BattleHost host{.Visuals = pictures, .Skills = std::make_unique<Skills::SkillFactory>(), .AutoPlay = !isFair};
  BattleLogic battle(std::move(config), std::move(host));
  if (watch) watch(battle);
  battle.InitEntities();
  FairPlayer left(battle, battle.PlayerId, seed * 2), right(battle, battle.EnemyId, seed * 2 + 1);
  PatientPlayer person(battle);
  std::optional<Beginner> beginner;
  if (look > 0) beginner.emplace(battle, seed, look);
  constexpr int longest = 600'000;
  while (!battle.GameOver && battle.PlayTime < longest) {
    battle.Update(BattleLogic::FRAME_LIMIT_MS);
    if (battle.GameOver) break;
    if (!isFair) {
      if (beginner) beginner->Think();
      else person.Think();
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
