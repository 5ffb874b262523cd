#include <fmt/core.h>

#include <algorithm>
#include <random>

#include "battle/sim/ai/placement_evaluator.h"
#include "battle/sim/processors/target_memory.h"
#include "battle_bots.h"

using namespace App::Battle;

namespace {

using StartBattle = std::function<std::unique_ptr<HeadlessBattle>()>;

struct Move {
  size_t Card = 0;                     // An index into the team's cards.
  std::optional<float> Position = {};  // Only for cards that have to be aimed.
  int Time = 0;
};

void PlayMove(BattleLogic& battle, const Move& move) {
  BattleUiButtonModel& card = *battle.GetBattleModel(battle.PlayerId)->UnitButtons()[move.Card];
  if (move.Position) card.InternalUse(*move.Position);
  else card.Use();
}

class ThinkingBot : public Bot {
public:
  ThinkingBot(BattleLogic& battle, int seed, StartBattle startBattle)
      : battle(battle), startBattle(std::move(startBattle)), random(unsigned(seed)) {}

  void Think() override {
    if (battle.PlayTime < nextDecision) return;
    nextDecision = battle.PlayTime + 2500 + int(random() % 1200);
    std::vector<Move> moves = FindMoves();
    if (moves.empty()) return;
    auto futureSeed = int(random() % 1'000'000);  // One seed for all moves, so that luck doesn't decide between them.
    std::uniform_real_distribution<double> randomError(-maxError, maxError);
    const Move* bestMove = nullptr;  // Null means waiting.
    double bestValue = ImagineFuture(nullptr, futureSeed) + randomError(random);
    for (const Move& move : moves) {
      double value = ImagineFuture(&move, futureSeed) + randomError(random);
      if (value <= bestValue) continue;
      bestValue = value;
      bestMove = &move;
    }
    if (!bestMove) return;
    PlayMove(battle, *bestMove);
    playedMoves.push_back(*bestMove);
  }

private:
  static constexpr double maxError = 0.06;
  static constexpr int lookAheadMs = 18'000;

  std::vector<Move> FindMoves() {
    std::vector<Move> moves;
    BattleUiModel& model = *battle.GetBattleModel(battle.PlayerId);
    for (size_t i = 0; i < model.UnitButtons().size(); i++) {
      const BattleUiButtonModel& card = *model.UnitButtons()[i];
      if (!card.Available()) continue;
      Move move{.Card = i, .Time = battle.PlayTime};
      bool mustAim = battle.Lookup.EffectStats.Has(card.Entity);
      if (mustAim) move.Position = Aim(card.Entity);
      if (!mustAim || move.Position) moves.push_back(move);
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

  // Returns a copy of the battle in its current state, by replaying it from the start: the same seed and moves always
  // lead to the same state.
  std::unique_ptr<HeadlessBattle> CopyBattle() const {
    auto copy = startBattle();
    BattleLogic& logic = copy->Logic;
    logic.InitEntities();
    auto nextMove = playedMoves.begin();
    while (logic.PlayTime < battle.PlayTime) {
      logic.Update(BattleLogic::FRAME_LIMIT_MS);
      if (nextMove != playedMoves.end() && nextMove->Time == logic.PlayTime) PlayMove(logic, *nextMove++);
    }
    for (int summoner : {battle.PlayerId, battle.EnemyId}) {
      if (logic.Lookup.Health[summoner] != battle.Lookup.Health[summoner])
        throw Error(fmt::format("The copy of a battle differs from the original after {} ms", battle.PlayTime));
    }
    return copy;
  }

  // Simulates how the battle continues after `move`, or without a move if it is null. Returns how good the result is
  // for the player. In the simulation, a simple bot takes over, and the random numbers differ from the real ones.
  double ImagineFuture(const Move* move, int seed) const {
    auto copy = CopyBattle();
    BattleLogic& logic = copy->Logic;
    if (move) PlayMove(logic, *move);
    logic.Rng.Init(seed);
    auto simplePlayer = MakeBot(logic, logic.PlayerId, PlayStyles()[simpleStyle], seed);
    int end = logic.PlayTime + lookAheadMs;
    while (!logic.GameOver && logic.PlayTime < end) {
      logic.Update(BattleLogic::FRAME_LIMIT_MS);
      if (!logic.GameOver) simplePlayer->Think();
    }
    return Evaluate(logic);
  }

  double Evaluate(const BattleLogic& logic) const {
    constexpr double victory = 3, fullEnergy = 0.15;
    const auto& energy = logic.GetBattleModel(logic.PlayerId)->Energy();
    double value = Strength(logic, logic.PlayerId) - Strength(logic, logic.EnemyId);
    value += fullEnergy * double(energy.CurrentCharge) / std::max(1, energy.MaxCharge);
    if (logic.IsDecided()) value += logic.Recording.IsPlayerVictory() ? victory : -victory;
    return value;
  }

  // Returns the summoner's health as a fraction, plus the weighted cost of its living units.
  double Strength(const BattleLogic& logic, int summoner) const {
    constexpr double unitEnergy = 0.02;
    const auto& lookup = logic.Lookup;
    double strength =
        lookup.Health.Has(summoner) ? double(lookup.Health[summoner]) / lookup.Character[summoner]->Health : 0;
    CombatSide opponent = FlipSide(lookup.Team[summoner]);
    for (int unit : lookup.TargetMemory->GetAllTargetsFor(opponent, 0, 30, &unitsOnly))
      strength += unitEnergy * lookup.Stats[unit]->Cost;
    return strength;
  }

  static constexpr size_t simpleStyle = 4;  // The style "patient, counters the enemy".
  const Skills::FilterUnitOnly unitsOnly;
  BattleLogic& battle;
  const StartBattle startBattle;
  std::minstd_rand random;
  int nextDecision = 1000;
  std::vector<Move> playedMoves;
};

}  // namespace

std::unique_ptr<Bot> MakeThinker(BattleLogic& battle, int seed, StartBattle startBattle) {
  return std::make_unique<ThinkingBot>(battle, seed, std::move(startBattle));
}
