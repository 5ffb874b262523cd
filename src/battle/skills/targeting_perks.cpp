#include "battle/skills/recipes.h"

// Perks that choose a unit's target, start its timed abilities, cast spells, or create projectiles and units.
namespace App::Battle::Skills {
namespace {

// Returns one of the unit's CastableEffects, or null if the game database doesn't contain the spell.
struct CastableEffect {
  std::string spellId;
  std::shared_ptr<EffectStats> operator()(const SkillContext& context) const {
    for (const auto& effect : Tools::GetStats(context, Source).CastableEffects) {
      if (effect->Id == spellId) return effect;
    }
    return nullptr;
  }
};

}  // namespace

Trigger CastSpell(const PerkEntry& perk) {
  std::string spell = perk.Text("SpellType");
  return When(ConditionAlways{}, SkillTargetSpell{spell}, SkillRunEffect{CastableEffect{spell}});
}

std::span<const PerkType> TargetingPerks() {
  // Formatting is turned off so that each step of a perk gets its own line.
  // clang-format off
  static const PerkType perks[] = {
      // Choosing a target.
      {"RandomTargetting", [](const PerkEntry& perk) {
         return When(ConditionAlways{}, SkillInterrupt{}, SkillTargetNearest{},
                     If(ConditionSkillTargetExists{},
                        TargetRandomInRange{.CustomFilter = unitOnly,
                                            .BonusRange = float(perk.Int("BonusRange")),
                                            .FrontOnly = perk.Flag("FrontOnly")},
                        SkillProjectileBlockerCheck{}));
       }},
      {"PreferredRangedTargets", [](const PerkEntry&) {
         return When(ConditionAlways{}, TargetNearest{.CustomFilter = rangedUnit}, SkillProjectileBlockerCheck{},
                     Unless(ConditionTargetExists{}, TargetNearest{}));
       }},
      {"SniperTargetting", [](const PerkEntry&) {
         return When(ConditionAlways{}, SkillTargetFurthest{.CustomFilter = unitOnly}, SkillProjectileBlockerCheck{},
                     Unless(ConditionTargetExists{}, SkillTargetFurthest{}));
       }},
      {"MinimumRange", [](const PerkEntry& perk) {
         return When(ConditionAlways{}, TargetNearest{.MinimumRange = perk.Float("MinimumRange")});
       }},

      // Starting a timed ability.
      {"TimedScheduling", [](const PerkEntry& perk) {
         SkillScheduleReady schedule{.MinTime = perk.Milliseconds("MinTime"), .MaxTime = perk.Milliseconds("MaxTime")};
         if (schedule.MaxTime < schedule.MinTime) throw JsonError("MaxTime is less than MinTime");
         return When(ConditionTimedUndecided{},
                     schedule,
                     SkillLog{"Scheduled next ready state"});
       }},
      {"TimedSelfTrigger", [](const PerkEntry& perk) {
         return When(ConditionTimedWaiting{},
                     If(ConditionAnd{ConditionTimedIsTime{}, ConditionUseFilter{perk.Filter()}}, WindUp()));
       }},
      {"TimedRangedTrigger", [](const PerkEntry& perk) {
         Filter filter = perk.Filter();
         return When(ConditionTimedWaiting{},
                     If(ConditionTimedIsTime{},
                        SkillTargetRandomAoE{{.Range = perk.Float("Range"),
                                              .Side = perk.SideFromFriendly(),
                                              .Filter = filter ? filter : unitOnly,
                                              .IgnoreSource = perk.Flag("IgnoreSelf")}},
                        If(ConditionSkillTargetExists{}, WindUp()).Else(SkillLog{"no target found"})));
       }},
      {"TimedAvailableSoul", [](const PerkEntry&) {
         return When(ConditionTimedWaiting{},
                     If(ConditionTimedIsTime{},
                        If(ConditionFriendlyDeadSoulAvailable{}, WindUp()).Else(SkillLog{"no soul found"})));
       }},

      // Casting spells, and creating additional projectiles or units.
      {"CastSpell", CastSpell},
      {"TimedCastSpell", [](const PerkEntry& perk) {
         std::string spell = perk.Text("SpellType");
         return TimedExecution(SkillTargetSpell{spell}, SkillRunEffect{CastableEffect{spell}}, Recover());
       }},
      {"Multishot", [](const PerkEntry& perk) {
         return When(ConditionAlways{},
                     SkillMultiShot{.Shots = perk.Int("Shots"), .BonusRange = perk.Float("BonusRange")},
                     SkillPlayCastEffect{"MultiShot"});
       }},
      {"CloneMinion", [](const PerkEntry& perk) {
         return When(ConditionAlways{}, SkillCreateClones{.Clones = perk.Int("Count"),
                                                          .PositionOffset = perk.Float("Offset", 0.7F)});
       }},

      // These do nothing by themselves, but their fields are read by UnitStatsFactory. CastEffect gives a unit a button
      // and names the skill that it triggers. UnitSpell describes that skill.
      {"UnitSpell", [](const PerkEntry&) { return When(ConditionAlways{}); }},
      {"CastEffect", [](const PerkEntry&) { return WhenTarget(ConditionNot{ConditionAlways{}}); }},
  };
  // clang-format on
  return perks;
}

}  // namespace App::Battle::Skills
