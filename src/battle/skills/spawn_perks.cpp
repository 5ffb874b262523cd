#include "battle/sim/arithmetic.h"
#include "battle/skills/recipes.h"

// Perks that bring new units and lasting effects into the battle.
namespace App::Battle::Skills {
namespace {

SkillSpawnUnit Spawn(const PerkEntry& perk) {
  return {.UnitId = perk.Text("UnitId"),
          .PositionOffset = perk.Number("PositionOffset"),
          .Count = perk.Whole("Count", 1),
          .SelectEntity = perk.Flag("UsePlayerAsSource", false) ? SourcePlayer : Source};
}

SkillTransformUnit Transform(const PerkEntry& perk) {
  return {.unitId = perk.Text("UnitId"), .rarityBonus = perk.Whole("RarityBonus"), .flipSides = perk.Flag("FlipSides")};
}

// The units around, except those that are already what the others shall become.
SkillTargetAoE Others(const PerkEntry& perk) {
  Filter already = std::make_shared<FilterUnitIdMatches>(perk.Text("UnitId"));
  return {.Range = perk.Number("Range"),
          .Side = perk.Friendly(),
          .Filter = std::make_shared<FilterAnd>(unitOnly, std::make_shared<FilterNot>(already)),
          .CenterAroundTarget = perk.Flag("CenterAroundTarget")};
}

// A damage zone as strong as the unit that leaves it.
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
  float chance = perk.Number("Chance", 0);
  return When(ConditionRandomChance{.Chance = chance, .Certain = chance <= 0}, Spawn(perk));
}

Trigger TransformUnit(const PerkEntry& perk) {
  return When(ConditionAlways{}, If(ConditionNot{ConditionUnitIdMatch{perk.Text("UnitId")}},
                                         SkillTargetEntityTarget{},
                                         SkillPlayCastEffect{perk.Text("EffectName")},
                                         Transform(perk)));
}

Trigger TransformUnitAoE(const PerkEntry& perk) {
  SkillTargetAoE others = Others(perk);
  SkillPlayCastEffect effect{perk.Text("EffectName")};
  int count = perk.Whole("Count");
  return perk.Flag("Random") ? When(ConditionAlways{}, SkillTargetRandomAoE{others, count}, effect, Transform(perk))
                             : When(ConditionAlways{}, others, effect, Transform(perk));
}

std::span<const PerkType> SpawnPerks() {
  static const PerkType perks[] = {
      {"SpawnUnit", SpawnUnit},
      {"TimedSpawnUnit", [](const PerkEntry& perk) {
         return When(ConditionTimedWaiting{}, If(ConditionTimedIsTime{}, Spawn(perk), SkillClearSchedule{}));
       }},
      {"DamageZone", [](const PerkEntry& perk) {
         Zone zone{perk.Text("EffectName"), perk.Number("Range"), perk.Milliseconds("Duration"),
                   perk.Number("DamageCoef"), perk.Milliseconds("Delay")};
         return When(ConditionAlways{}, SkillTargetSelf{}, SkillRunEffect{zone});
       }},
      {"TransformUnit", TransformUnit},
      {"TimedTransformUnit", [](const PerkEntry& perk) {
         return TimedExecution(If(ConditionNot{ConditionUnitIdMatch{perk.Text("UnitId")}},
                                  SkillTargetEntityTarget{},
                                  SkillPlayCastEffect{perk.Text("EffectName")},
                                  Transform(perk),
                                  SkillAddAttackCooldownToSource{}),
                               SkillClearSchedule{});
       }},
      {"TransformUnitAoE", TransformUnitAoE},
      {"TimedTransformUnitAoE", [](const PerkEntry& perk) {
         SkillTargetAoE others = Others(perk);
         SkillPlayCastEffect effect{perk.Text("EffectName")};
         int count = perk.Whole("Count");
         if (perk.Flag("Random")) {
           return TimedExecution(SkillTargetRandomAoE{others, count}, effect, Transform(perk), Recover());
         }
         others.Count = count;
         return TimedExecution(others, effect, Transform(perk), Recover());
       }},
  };
  return perks;
}

}  // namespace App::Battle::Skills
