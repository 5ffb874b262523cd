#include "battle_bots.h"

#include <algorithm>
#include <optional>
#include <random>
#include <utility>

#include "battle/sim/ai/placement_evaluator.h"
#include "battle/sim/processors/target_memory.h"
#include "battle/skills/skill_factory.h"

using namespace App::Battle;

namespace {

using CardChoice = PlayStyle::CardChoice;
constexpr PlayStyle playStyles[] = {
    {"random card", CardChoice::Any},
    {"random affordable card", CardChoice::Affordable},
    {"patient, random card", CardChoice::Affordable, true},
    {"patient, most expensive card", CardChoice::Strong, true},
    {"patient, counters the enemy", CardChoice::Counter, true},
    {"patient, choice of the game's AI", CardChoice::Any, true, true},
};

// Decides when a patient player plays cards: from the moment their energy is nearly full until it is spent, and
// whenever an enemy is near.
class Patience {
public:
  Patience(BattleLogic& battle, int summoner) : battle(battle), summoner(summoner) {}
  bool ShouldPlay() {
    const auto& energy = battle.GetBattleModel(summoner)->Energy();
    float charge = energy.CurrentCharge / float(energy.MaxCharge);
    if (charge >= fullCharge) isSpending = true;
    else if (charge < spent) isSpending = false;
    return isSpending || IsThreatened();
  }

private:
  static constexpr float fullCharge = 0.8F, spent = 0.25F, threatRange = 6;

  bool IsThreatened() const {
    const auto& units = *battle.Lookup.TargetMemory;
    float ownPosition = battle.Lookup.Position[summoner];
    if (summoner == battle.PlayerId) {
      auto enemies = units.EnemySortedPositions();
      return !enemies.empty() && enemies.front().Position < ownPosition + threatRange;
    }
    auto enemies = units.PlayerSortedPositions();
    return !enemies.empty() && enemies.back().Position > ownPosition - threatRange;
  }

  BattleLogic& battle;
  const int summoner;
  bool isSpending = false;
};

class StyledBot : public Bot {
public:
  StyledBot(BattleLogic& battle, int summoner, const PlayStyle& playStyle, int seed)
      : battle(battle), summoner(summoner), playStyle(playStyle), patience(battle, summoner), random(unsigned(seed)) {}

  void Think() override {
    if (playStyle.IsPatient && !patience.ShouldPlay()) return;
    if (!nextCard) ChooseCard();
    if (nextCard && nextCard->Available()) PlayCard();
  }

private:
  void ChooseCard() {
    auto hand = battle.GetBattleModel(summoner)->Hand().Visible();
    if (playStyle.Choice != CardChoice::Any)
      std::erase_if(hand, [](const BattleUiButtonModel* card) { return !card->Available(); });
    if (hand.empty()) return;
    nextCard = hand[random() % hand.size()];
    if (playStyle.Choice == CardChoice::Strong)
      nextCard = *std::ranges::max_element(hand, {}, &BattleUiButtonModel::Cost);
    if (playStyle.Choice != CardChoice::Counter) return;
    CombatSide side = battle.Lookup.Team[summoner];
    int enemy = battle.Lookup.TargetMemory->NearestTargetFor(side, battle.Lookup.Position[summoner], true, &unitsOnly);
    if (enemy == -1) return;
    auto counter = std::ranges::find_if(hand, [&](auto* card) { return IsCounterTo(card->Entity, enemy); });
    if (counter != hand.end()) nextCard = *counter;
  }

  bool IsCounterTo(int card, int enemy) const {
    using enum UnitTypes;
    UnitTypes cardType = battle.Lookup.Stats[card]->UnitType, enemyType = battle.Lookup.Stats[enemy]->UnitType;
    return (cardType == Fighter && enemyType == Ranger) || (cardType == Ranger && enemyType == Tank) ||
           (cardType == Tank && enemyType == Fighter);
  }

  void PlayCard() {
    if (!battle.Lookup.EffectStats.Has(nextCard->Entity)) nextCard->Use();
    else PlayAtBestPosition();
    nextCard = nullptr;
  }

  // Aims spells at the position where they reach the most fighting units, and only casts them if they reach at least
  // two. Uses the game's AI to place other cards.
  void PlayAtBestPosition() {
    if (!battle.Lookup.Stats[nextCard->Entity]->EffectOnly) {
      AISM::PlacementEvaluator evaluator(battle.Lookup, nextCard->Entity);
      evaluator.Evaluate(battle.Lookup.TargetMemory->GetAllTargets(-30, 30, &unitsOnly));
      if (evaluator.Weight > 0) nextCard->InternalUse(evaluator.BestPosition);
      return;
    }
    if (auto position = FindSpellTarget(battle, summoner, nextCard->Entity, 2, true)) nextCard->InternalUse(*position);
  }

  const Skills::FilterUnitOnly unitsOnly;
  BattleLogic& battle;
  const int summoner;
  const PlayStyle playStyle;
  Patience patience;
  std::minstd_rand random;
  BattleUiButtonModel* nextCard = nullptr;
};

class AutoplayBot : public Bot {
public:
  explicit AutoplayBot(BattleLogic& battle) : battle(battle), patience(battle, battle.PlayerId) {}
  void Think() override { battle.SetAutoplay(patience.ShouldPlay()); }

private:
  BattleLogic& battle;
  Patience patience;
};

class BeginnerBot : public Bot {
public:
  BeginnerBot(BattleLogic& battle, int reactionMs, int seed)
      : battle(battle),
        randomBot(battle, battle.PlayerId, playStyles[1], seed),
        random(unsigned(seed)),
        nextMoveTime(reactionMs) {
    battle.GetBattleModel(battle.PlayerId)->OnButtonUsed.Add([this, reactionMs](int) {
      cardsPlayed++;
      nextMoveTime = this->battle.PlayTime + reactionMs + int(random()) % reactionMs;
    });
  }

  void Think() override {
    bool isLooking = battle.PlayTime < nextMoveTime, playsRandomCard = cardsPlayed % 5 == 4;
    battle.SetAutoplay(!isLooking && !playsRandomCard);
    if (!isLooking && playsRandomCard) randomBot.Think();
  }

private:
  BattleLogic& battle;
  StyledBot randomBot;
  std::minstd_rand random;
  int cardsPlayed = 0, nextMoveTime;
};

class ChildBot : public Bot {
public:
  ChildBot(BattleLogic& battle, int patience, int seed) : battle(battle), patience(patience), random(unsigned(seed)) {}

  void Think() override {
    if (battle.PlayTime < nextMoveTime) return;
    nextMoveTime = battle.PlayTime + 1000 + int(random() % 1500);
    if (auto aimedSpell = std::exchange(pendingSpell, std::nullopt))
      return aimedSpell->Spell->InternalUse(aimedSpell->Position);
    if (!nextCard) ChooseCard();
    if (!nextCard || !nextCard->Available()) return;
    PlayCard(*nextCard);
    nextCard = nullptr;
  }

private:
  void ChooseCard() {
    auto hand = battle.GetBattleModel(battle.PlayerId)->Hand().Visible();
    bool isPatient = int(random() % 100) < patience;
    if (!isPatient) std::erase_if(hand, [](const BattleUiButtonModel* card) { return !card->Available(); });
    if (hand.empty()) return;
    nextCard =
        isPatient ? *std::ranges::max_element(hand, {}, &BattleUiButtonModel::Cost) : hand[random() % hand.size()];
  }

  // Spells are aimed roughly at an enemy, who may have moved on by the time they are cast. One in five is aimed at the
  // enemy summoner.
  void PlayCard(BattleUiButtonModel& card) {
    if (!battle.Lookup.EffectStats.Has(card.Entity)) return card.Use();
    float ownPosition = battle.Lookup.Position[battle.PlayerId];
    bool aimsAtOpponent = random() % 5 == 0;
    int target = battle.EnemyId;
    if (!aimsAtOpponent)
      target = battle.Lookup.TargetMemory->NearestTargetFor(CombatSide::Player, ownPosition, true, &unitsOnly);
    if (target == -1) return;
    pendingSpell = {&card, battle.Lookup.Position[target] + float(random() % 301) / 100 - 1.5F};
    nextMoveTime = battle.PlayTime + 300 + int(random() % 300);
  }

  const Skills::FilterUnitOnly unitsOnly;
  BattleLogic& battle;
  const int patience;
  std::minstd_rand random;
  int nextMoveTime = 1000;
  BattleUiButtonModel* nextCard = nullptr;
  struct PendingSpell {
    BattleUiButtonModel* Spell;
    float Position;
  };
  std::optional<PendingSpell> pendingSpell;
};

class TappingBot : public Bot {
public:
  explicit TappingBot(BattleLogic& battle) : battle(battle) {}

  void Think() override {
    const auto& hand = battle.GetBattleModel(battle.PlayerId)->Hand().Visible();
    if (hand.empty()) return;
    BattleUiButtonModel& card = *hand[nextCard % hand.size()];
    if (!card.Available()) return;
    const auto& position = battle.Lookup.Position;
    if (!battle.Lookup.EffectStats.Has(card.Entity)) card.Use();
    else card.InternalUse((position[battle.PlayerId] + position[battle.EnemyId]) / 2);
    nextCard++;
  }

private:
  BattleLogic& battle;
  size_t nextCard = 0;
};

}  // namespace

std::optional<float> FindSpellTarget(BattleLogic& battle, int summoner, int spell, int fewestTargets,
                                     bool onlyFighting) {
  const Skills::FilterUnitOnly unitsOnly;
  const EffectStats& effect = *battle.Lookup.EffectStats[spell];
  CombatSide side = battle.Lookup.Team[summoner];
  if (effect.Friendly) side = FlipSide(side);
  auto unitsInRange = [&](float position, float range) {
    return battle.Lookup.TargetMemory->GetAllTargetsFor(side, position, range, &unitsOnly);
  };
  auto isTarget = [&](int unit) {
    bool isFighting = !battle.Lookup.Moving.Has(unit);
    return isFighting || !onlyFighting;
  };
  constexpr float wholeLane = 30;
  std::ptrdiff_t mostTargets = fewestTargets - 1;  // A position has to reach more units than this.
  std::optional<float> bestPosition;
  for (int unit : unitsInRange(0, wholeLane)) {
    auto neighbours = unitsInRange(battle.Lookup.Position[unit], effect.Range);
    auto targets = std::ranges::count_if(neighbours, isTarget);
    if (targets <= mostTargets) continue;
    mostTargets = targets;
    bestPosition = battle.Lookup.Position[unit];
  }
  return bestPosition;
}

HeadlessBattle::HeadlessBattle(BattleConfig config)
    : Logic(std::move(config), {.Visuals = Visuals, .Skills = std::make_unique<Skills::SkillFactory>()}) {}

std::span<const PlayStyle> PlayStyles() { return playStyles; }

std::unique_ptr<Bot> MakeBot(BattleLogic& battle, int summoner, const PlayStyle& playStyle, int seed) {
  if (playStyle.ShouldUseGameAi) return std::make_unique<AutoplayBot>(battle);
  return std::make_unique<StyledBot>(battle, summoner, playStyle, seed);
}

std::unique_ptr<Bot> MakeBeginner(BattleLogic& battle, int reactionMs, int seed) {
  return std::make_unique<BeginnerBot>(battle, reactionMs, seed);
}

std::unique_ptr<Bot> MakeChild(BattleLogic& battle, int patience, int seed) {
  return std::make_unique<ChildBot>(battle, patience, seed);
}

std::unique_ptr<Bot> MakeTapper(BattleLogic& battle) { return std::make_unique<TappingBot>(battle); }
