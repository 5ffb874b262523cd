#include "battle/sim/arithmetic.h"
#include "battle/skills/recipes.h"

// Perks that create units and lasting effects.
namespace App::Battle::Skills {
namespace {

SkillSpawnUnit SpawnAction(const PerkEntry& perk) {
  return {.UnitId = perk.Text("UnitId"),
          .PositionOffset = perk.Float("PositionOffset"),
          .Count = perk.Int("Count", 1),
          .SelectEntity = perk.Flag("UsePlayerAsSource", false) ? SourcePlayer : Source};
}

SkillTransformUnit TransformAction(const PerkEntry& perk) {
  return {.unitId = perk.Text("UnitId"), .rarityBonus = perk.Int("RarityBonus"), .flipSides = perk.Flag("FlipSides")};
}

// Selects the units that a perk transforms: those in an area, or some of them at random.
struct TransformTargets {
  SkillTargetRandomAoE randomTargets;
  bool isRandom;
  void Execute(SkillContext& context) const {
    if (isRandom) randomTargets.Execute(context);
    else randomTargets.Area.Execute(context);
  }
};

// Excludes units that are already of the type that the perk creates. Random targets are always selected around the unit
// itself.
TransformTargets ReadTransformTargets(const PerkEntry& perk, bool hasLimit) {
  Filter alreadyTransformed = std::make_shared<FilterUnitIdMatches>(perk.Text("UnitId"));
  bool isRandom = perk.Flag("Random");
  int count = perk.Int("Count");
  bool aroundTarget = perk.Flag("CenterAroundTarget");
  SkillTargetAoE area{.Range = perk.Float("Range"), .Side = perk.SideFromFriendly()};
  area.Filter = std::make_shared<FilterAnd>(unitOnly, std::make_shared<FilterNot>(alreadyTransformed));
  if (!isRandom) {
    area.CenterAroundTarget = aroundTarget;
    if (hasLimit) area.Count = count;
  }
  return {.randomTargets = {.Area = area, .RandomCount = count}, .isRandom = isRandom};
}

// A damage zone. Its power depends on the unit that creates it.
struct Zone {
  std::string effectId;
  float range;
  int duration;
  float damageCoef;
  int delay;
  std::shared_ptr<EffectStats> operator()(const SkillContext& context) const {
    auto zone = std::make_shared<EffectStats>();
    zone->Name = zone->Id = effectId;
    zone->Type = "DamageZone";
    zone->ChargeUpTime = 500;
    zone->Duration = duration;
    zone->Delay = delay;
    zone->Range = range;
    zone->Positional = true;
    zone->Power = Scale(damageCoef, SourceAttack(context));
    return zone;
  }
};

}  // namespace

Trigger SpawnUnit(const PerkEntry& perk) {
  float chance = perk.Float("Chance", 0);  // If the field is missing, the perk always acts.
  return When(ConditionRandomChance{.Chance = chance, .IsCertain = chance <= 0}, SpawnAction(perk));
}

Trigger TransformUnit(const PerkEntry& perk) {
  return When(ConditionAlways{}, If(ConditionNot{ConditionUnitIdMatch{perk.Text("UnitId")}}, SkillTargetEntityTarget{},
                                    SkillPlayCastEffect{perk.Text("EffectName")}, TransformAction(perk)));
}

Trigger TransformUnitAoE(const PerkEntry& perk) {
  return When(ConditionAlways{}, ReadTransformTargets(perk, /*hasLimit*/ false),
              SkillPlayCastEffect{perk.Text("EffectName")}, TransformAction(perk));
}

std::span<const PerkType> SpawnPerks() {
  // Formatting is turned off so that each step of a perk gets its own line.
  // clang-format off
  static const PerkType perks[] = {
      {"SpawnUnit", SpawnUnit},
      {"TimedSpawnUnit", [](const PerkEntry& perk) {
         return When(ConditionAnd{ConditionTimedWaiting{}, ConditionTimedIsTime{}},
                     SpawnAction(perk),
                     SkillClearSchedule{});
       }},
      {"DamageZone", [](const PerkEntry& perk) {
         Zone zone{perk.Text("EffectName"), perk.Float("Range"), perk.Milliseconds("Duration"),
                   perk.Float("DamageCoef"), perk.Milliseconds("Delay")};
         return When(ConditionAlways{}, SkillTargetSelf{}, SkillRunEffect{zone});
       }},
      {"TransformUnit", TransformUnit},
      {"TimedTransformUnit", [](const PerkEntry& perk) {
         return TimedExecution(If(ConditionNot{ConditionUnitIdMatch{perk.Text("UnitId")}},
                                  SkillTargetEntityTarget{},
                                  SkillPlayCastEffect{perk.Text("EffectName")},
                                  TransformAction(perk),
                                  SkillAddAttackCooldownToSource{}),
                               SkillClearSchedule{});
       }},
      {"TransformUnitAoE", TransformUnitAoE},
      {"TimedTransformUnitAoE", [](const PerkEntry& perk) {
         return TimedExecution(ReadTransformTargets(perk, /*hasLimit*/ true),
                               SkillPlayCastEffect{perk.Text("EffectName")},
                               TransformAction(perk),
                               Recover());
       }},
  };
  // clang-format on
  return perks;
}

}  // namespace App::Battle::Skills
