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

// TargetMemory returns the opponents of a side. So to find allies, pass the opposite side.
CombatSide GetQuerySide(CombatSide side, RelativeSides wanted) {
  if (wanted == RelativeSides::Opposite) return side;
  return side == CombatSide::Player ? CombatSide::Enemy : CombatSide::Player;
}

int EnemyPlayer(const SkillContext& context) {
  bool isPlayer = context.Lookup->Team[context.Source] == CombatSide::Player;
  return context.Lookup->GetPlayer(isPlayer ? CombatSide::Enemy : CombatSide::Player);
}

// Picks a random entity. Counts them in the order of their IDs, so that the choice doesn't depend on their positions.
int PickOne(const EntityList& list, BattleRandom& rng) {
  EntitySet sortedById;
  for (int entity : list) sortedById.Add(entity);
  auto picked = sortedById.begin();
  for (int skipped = rng.Next(list.Size()); skipped > 0; skipped--) ++picked;
  return *picked;
}

}  // namespace

void SkillTargetEntityTarget::Execute(SkillContext& context) const {
  const auto& target = context.Lookup->Target;
  context.EffectTarget = target.Has(context.Source) ? target[context.Source] : -1;
}

void SkillTargetEnemyPlayer::Execute(SkillContext& context) const { context.EffectTarget = EnemyPlayer(context); }

void SkillTargetFirstFriendly::Execute(SkillContext& context) const {
  Searcher searcher(context);
  // The foremost unit at the beginning of this step. It may have died since then.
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
  context.EffectTarget = searcher.memory.NearestTargetFor(searcher.side, searcher.position, true, CustomFilter.get());
}

void SkillTargetAoE::Execute(SkillContext& context) const {
  Searcher searcher(context);
  context.EffectTarget = -1;
  context.EffectTargets.Clear();
  int center = CenterAroundTarget ? context.Target : context.Source;
  if (!context.Lookup->Position.Has(center)) return;

  CombatSide side = GetQuerySide(searcher.side, Side);
  float reach = AddSourceRange ? Range + searcher.range : Range;
  EntityList& found = context.EffectTargets;
  found = searcher.memory.GetAllTargetsFor(side, context.Lookup->Position[center], reach, Filter.get());
  if (IgnoreSource) found.Remove(context.Source);

  bool areTooMany = Count > 0 && found.Size() > Count;
  if (!areTooMany || side == CombatSide::Neutral) return;
  // The list is in the order of the positions. The opponents of the left side have their summoner on the right.
  int first = side == CombatSide::Player ? found.Size() - Count : 0;
  found.Keep(first, Count);
}

void SkillTargetRandomAoE::Execute(SkillContext& context) const {
  Area.Execute(context);
  EntityList& found = context.EffectTargets;
  if (RandomCount < found.Size()) {
    // Swaps a random entity to the front, then another one to the second place, and so on.
    for (int i = 0; i < RandomCount; i++) {
      int chosenIndex = context.Lookup->Logic->Rng.Next(i, found.Size());
      int chosen = found[chosenIndex];
      found.Set(chosenIndex, found[i]);
      found.Set(i, chosen);
    }
  }
  if (RandomCount == 1) context.EffectTarget = found.Empty() ? -1 : found[0];
  else found.Keep(0, std::clamp(RandomCount, 0, found.Size()));
}

void SkillTargetLocalizedRandomAoE::Execute(SkillContext& context) const {
  Area.Execute(context);
  if (context.EffectTargets.Empty()) return;
  int picked = PickOne(context.EffectTargets, context.Lookup->Logic->Rng);
  if (EffectRange <= 0) {
    context.EffectTarget = picked;
    return;
  }
  Searcher searcher(context);
  EntityList around = searcher.memory.GetAllTargetsFor(GetQuerySide(searcher.side, Area.Side),
                                                       context.Lookup->Position[picked], Area.Range, Area.Filter.get());
  if (around.Size() == 1) context.EffectTarget = around[0];
  else context.EffectTargets = around;
}

void TargetEnemyPlayer::Execute(SkillContext& context) const { context.Target = EnemyPlayer(context); }

void TargetNearest::Execute(SkillContext& context) const {
  Searcher searcher(context);
  context.Target =
      searcher.memory.NearestTargetFor(searcher.side, searcher.Ahead(MinimumRange), true, CustomFilter.get());
}

void TargetNextInRange::Execute(SkillContext& context) const {
  Searcher searcher(context);
  int next = searcher.memory.NearestTargetFor(searcher.side, searcher.Ahead(0.01F), true);
  bool isInRange = next != -1 && std::abs(searcher.position - context.Lookup->Position[next]) <= searcher.range;
  context.Target = isInRange ? next : -1;
}

void SkillTargetFurthest::Execute(SkillContext& context) const {
  Searcher searcher(context);
  context.Target = searcher.memory.GetFarthestTargetInRangeFor(searcher.side, searcher.position,
                                                               searcher.range + ExtraRange, CustomFilter.get());
}

void TargetRandomInRange::Execute(SkillContext& context) const {
  Searcher searcher(context);
  float reach = searcher.range + BonusRange;
  float left = searcher.position - reach;
  float right = searcher.position + reach;
  if (FrontOnly && searcher.side == CombatSide::Player) left = searcher.position;
  if (FrontOnly && searcher.side != CombatSide::Player) right = searcher.position;
  EntityList found = searcher.memory.GetAllTargets(searcher.side, left, right, CustomFilter.get());
  if (!found.Empty()) context.Target = PickOne(found, context.Lookup->Logic->Rng);
}

}  // namespace App::Battle::Skills
