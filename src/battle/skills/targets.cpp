#include "battle/skills/targets.h"

#include <cmath>

#include "battle/sim/battle_logic.h"
#include "battle/sim/processors/target_memory.h"
#include "data/spell_kinds.h"

namespace App::Battle::Skills {
namespace {

using Lib::ECS::EntityList;
using Lib::ECS::EntitySet;

// The unit that searches for a target, and TargetMemory, which finds it.
struct Searcher {
  explicit Searcher(const SkillContext& context)
      : memory(*context.Lookup->TargetMemory),
        side(context.Lookup->Team[context.Source]),
        position(context.Lookup->Position[context.Source]),
        range(context.Lookup->Stats[context.Source]->Range) {}
  float Ahead(float distance) const { return position + distance * Forward(side); }

  const Processors::TargetMemoryProcessor& memory;
  const CombatSide side;
  const float position;
  const float range;
};

// Returns the side to pass to TargetMemory, which returns the opponents of that side. Finding allies therefore
// requires the opposite side.
CombatSide GetQuerySide(CombatSide side, RelativeSides targetSide) {
  if (targetSide == RelativeSides::Opposite) return side;
  return side == CombatSide::Player ? CombatSide::Enemy : CombatSide::Player;
}

int GetEnemySummoner(const SkillContext& context) {
  bool isPlayer = context.Lookup->Team[context.Source] == CombatSide::Player;
  return context.Lookup->GetPlayer(isPlayer ? CombatSide::Enemy : CombatSide::Player);
}

// Returns a random entity. Sorts the entities by ID first, so that the same random number selects the same entity
// regardless of the units' positions.
int PickRandomEntity(const EntityList& entities, BattleRandom& rng) {
  EntitySet sortedById;
  for (int entity : entities) sortedById.Add(entity);
  auto pickedEntity = sortedById.begin();
  for (int remainingSteps = rng.Next(entities.Size()); remainingSteps > 0; remainingSteps--) ++pickedEntity;
  return *pickedEntity;
}

}  // namespace

void SkillTargetEntityTarget::Execute(SkillContext& context) const {
  const auto& target = context.Lookup->Target;
  context.EffectTarget = target.Has(context.Source) ? target[context.Source] : -1;
}

void SkillTargetEnemyPlayer::Execute(SkillContext& context) const { context.EffectTarget = GetEnemySummoner(context); }

void SkillTargetFirstFriendly::Execute(SkillContext& context) const {
  Searcher searcher(context);
  // The foremost target at the beginning of this simulation step. It may have died since then.
  int first = searcher.memory.FirstUnit(searcher.side);
  context.EffectTarget = context.Lookup->Health.Has(first) ? first : -1;
}

void SkillTargetSpell::Execute(SkillContext& context) const {
  Searcher searcher(context);
  using enum Db::SpellKind::TargetType;
  auto targetType = Db::SpellKind::OfCard(SpellId).UnitTarget;
  if (targetType == Self) context.EffectTarget = context.Source;
  else context.EffectTarget = searcher.memory.FirstUnit(targetType == Allies ? searcher.side : FlipSide(searcher.side));
}

void SkillTargetNearest::Execute(SkillContext& context) const {
  Searcher searcher(context);
  context.EffectTarget =
      searcher.memory.NearestTargetFor(searcher.side, searcher.position, /*targetable*/ true, CustomFilter.get());
}

void SkillTargetAoE::Execute(SkillContext& context) const {
  Searcher searcher(context);
  context.EffectTarget = -1;
  context.EffectTargets.Clear();
  int center = CenterAroundTarget ? context.Target : context.Source;
  if (!context.Lookup->Position.Has(center)) return;

  CombatSide side = GetQuerySide(searcher.side, Side);
  float range = AddSourceRange ? Range + searcher.range : Range;
  EntityList& targets = context.EffectTargets;
  targets = searcher.memory.GetAllTargetsFor(side, context.Lookup->Position[center], range, Filter.get());
  if (IgnoreSource) targets.Remove(context.Source);

  bool areTooMany = Count > 0 && targets.Size() > Count;
  if (!areTooMany || side == CombatSide::Neutral) return;
  // Keep those closest to their own summoner. The list is sorted from left to right, and the opponents of the left side
  // have their summoner on the right.
  int firstKept = side == CombatSide::Player ? targets.Size() - Count : 0;
  targets.Keep(firstKept, Count);
}

void SkillTargetRandomAoE::Execute(SkillContext& context) const {
  Area.Execute(context);
  EntityList& targets = context.EffectTargets;
  if (RandomCount < targets.Size()) {
    // Partial shuffle: swaps a random entity to the front, then another one to the second position, and so on.
    for (int i = 0; i < RandomCount; i++) {
      int chosenIndex = context.Lookup->Logic->Rng.Next(i, targets.Size());
      int chosenTarget = targets[chosenIndex];
      targets.Set(chosenIndex, targets[i]);
      targets.Set(i, chosenTarget);
    }
  }
  if (RandomCount == 1) context.EffectTarget = targets.Empty() ? -1 : targets[0];
  else targets.Keep(0, std::clamp(RandomCount, 0, targets.Size()));
}

void SkillTargetLocalizedRandomAoE::Execute(SkillContext& context) const {
  Area.Execute(context);
  if (context.EffectTargets.Empty()) return;
  int centerTarget = PickRandomEntity(context.EffectTargets, context.Lookup->Logic->Rng);
  if (EffectRange <= 0) {
    context.EffectTarget = centerTarget;
    return;
  }
  Searcher searcher(context);
  // EffectRange only determines whether entities around the chosen one are affected, too. Their distance is limited by
  // Area.Range.
  EntityList nearbyTargets = searcher.memory.GetAllTargetsFor(
      GetQuerySide(searcher.side, Area.Side), context.Lookup->Position[centerTarget], Area.Range, Area.Filter.get());
  if (nearbyTargets.Size() == 1) context.EffectTarget = nearbyTargets[0];
  else context.EffectTargets = nearbyTargets;
}

void TargetEnemyPlayer::Execute(SkillContext& context) const { context.Target = GetEnemySummoner(context); }

void TargetNearest::Execute(SkillContext& context) const {
  Searcher searcher(context);
  context.Target = searcher.memory.NearestTargetFor(searcher.side, searcher.Ahead(MinimumRange), /*targetable*/ true,
                                                    CustomFilter.get());
}

void TargetNextInRange::Execute(SkillContext& context) const {
  Searcher searcher(context);
  // Start the search slightly ahead. Otherwise, a projectile would find the opponent it has just hit.
  int nextOpponent = searcher.memory.NearestTargetFor(searcher.side, searcher.Ahead(0.01F), /*targetable*/ true);
  bool isInRange =
      nextOpponent != -1 && std::abs(searcher.position - context.Lookup->Position[nextOpponent]) <= searcher.range;
  context.Target = isInRange ? nextOpponent : -1;
}

void SkillTargetFurthest::Execute(SkillContext& context) const {
  Searcher searcher(context);
  context.Target = searcher.memory.GetFarthestTargetInRangeFor(searcher.side, searcher.position,
                                                               searcher.range + ExtraRange, CustomFilter.get());
}

void TargetRandomInRange::Execute(SkillContext& context) const {
  Searcher searcher(context);
  float range = searcher.range + BonusRange;
  float left = searcher.position - range;
  float right = searcher.position + range;
  if (FrontOnly && searcher.side == CombatSide::Player) left = searcher.position;
  if (FrontOnly && searcher.side != CombatSide::Player) right = searcher.position;
  EntityList targets = searcher.memory.GetAllTargets(searcher.side, left, right, CustomFilter.get());
  if (!targets.Empty()) context.Target = PickRandomEntity(targets, context.Lookup->Logic->Rng);
}

}  // namespace App::Battle::Skills
