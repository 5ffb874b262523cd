#include <algorithm>
#include <random>

#include "battle/sim/ai/placement_evaluator.h"
#include "battle/sim/processors/target_memory.h"
#include "battle_bots.h"
#include "processes.h"

using namespace App::Battle;

namespace {

class ThinkingBot : public Bot {
public:
  ThinkingBot(BattleLogic& battle, int seed, const ThinkingEffort& effort)
      : battle(battle), effort(effort), random(unsigned(seed)) {}

  void Think() override {
    if (battle.PlayTime < nextDecision) return;
    nextDecision = battle.PlayTime + effort.DecisionMs + int(random() % unsigned(effort.DecisionMs / 2));
    std::vector<Move> moves = FindMoves();
    if (moves.size() == 1) return;
    auto future = int(random() % 1'000'000);  // The same one for all moves, so that luck doesn't decide between them.
    std::vector<Json> values = RunInProcesses(moves.size(), 1, [&](size_t i) {
      Play(moves[i]);
      return Json(ImagineFuture(future));
    });
    std::uniform_real_distribution<double> error(-maxError, maxError);
    size_t best = 0;
    double bestValue = -1e9;
    for (size_t i = 0; i < moves.size(); i++) {
      double value = values[i].Double() + error(random);
      if (value <= bestValue) continue;
      bestValue = value;
      best = i;
    }
    Play(moves[best]);
  }

private:
  static constexpr double maxError = 0.06;
  struct Move {
    BattleUiButtonModel* Card = nullptr;  // If null, the player waits.
    std::optional<float> Position = {};   // Only for cards that have to be aimed.
  };

  std::vector<Move> FindMoves() {
    std::vector<Move> moves = {{}};
    for (BattleUiButtonModel* card : battle.GetBattleModel(battle.PlayerId)->Hand().Visible()) {
      if (!card->Available()) continue;
      if (!battle.Lookup.EffectStats.Has(card->Entity)) moves.push_back({card});
      else if (auto position = Aim(card->Entity)) moves.push_back({card, position});
    }
    return moves;
  }

  std::optional<float> Aim(int card) {
    if (battle.Lookup.Stats[card]->EffectOnly) return FindSpellTarget(battle, battle.PlayerId, card, 1, false);
    AISM::PlacementEvaluator evaluator(battle.Lookup, card);
    evaluator.Evaluate(battle.Lookup.TargetMemory->GetAllTargets(-30, 30, &unitsOnly));
    if (evaluator.Weight > 0) return evaluator.BestPosition;
    return std::nullopt;
  }

  static void Play(const Move& move) {
    if (move.Position) move.Card->InternalUse(*move.Position);
    else if (move.Card) move.Card->Use();
  }

  // Goes on with this battle, as a simple player with other luck, and returns how good the result is. Only call this in
  // a copy of the battle.
  double ImagineFuture(int seed) {
    battle.Rng.Init(seed);
    auto simplePlayer = MakeBot(battle, battle.PlayerId, PlayStyles()[simpleStyle], seed);
    int end = battle.PlayTime + effort.LookAheadMs;
    while (!battle.GameOver && battle.PlayTime < end) {
      battle.Update(BattleLogic::FRAME_LIMIT_MS);
      if (!battle.GameOver) simplePlayer->Think();
    }
    return Evaluate();
  }

  double Evaluate() const {
    constexpr double victory = 3, fullEnergy = 0.15;
    const auto& energy = battle.GetBattleModel(battle.PlayerId)->Energy();
    double value = Strength(battle.PlayerId) - Strength(battle.EnemyId);
    value += fullEnergy * double(energy.CurrentCharge) / std::max(1, energy.MaxCharge);
    if (battle.IsDecided()) value += battle.Recording.IsPlayerVictory() ? victory : -victory;
    return value;
  }

  // The summoner's share of full health, and what the living units have cost.
  double Strength(int summoner) const {
    constexpr double unitEnergy = 0.02;
    const auto& lookup = battle.Lookup;
    double strength = lookup.Health.Has(summoner) ? double(lookup.Health[summoner]) / lookup.Character[summoner]->Health : 0;
    CombatSide opponent = FlipSide(lookup.Team[summoner]);
    for (int unit : lookup.TargetMemory->GetAllTargetsFor(opponent, 0, 30, &unitsOnly))
      strength += unitEnergy * lookup.Stats[unit]->Cost;
    return strength;
  }

  static constexpr size_t simpleStyle = 4;  // "patient, counters the enemy"
  const Skills::FilterUnitOnly unitsOnly;
  BattleLogic& battle;
  const ThinkingEffort effort;
  std::minstd_rand random;
  int nextDecision = 1000;
};

}  // namespace

std::unique_ptr<Bot> MakeThinker(BattleLogic& battle, int seed, const ThinkingEffort& effort) {
  return std::make_unique<ThinkingBot>(battle, seed, effort);
}
