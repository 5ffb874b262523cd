#include "battle/skills/recipes.h"

// The timed abilities themselves, and more ways of setting them off.
namespace App::Battle::Skills {

std::span<const PerkType> TimedPerks() {
  // One step a line.
  // clang-format off
  static const PerkType perks[] = {
      // Setting them off.
      {"AttackCounter", [](const PerkEntry& perk) {
         return When(ConditionCounter{.Limit = perk.Whole("Count"), .Repeat = true}, WindUp());
       }},
      {"TimedOneTimeTrigger", [](const PerkEntry&) {
         return When(ConditionTimedWaiting{},
                     If(ConditionTimedIsTime{}, If(ConditionCounter{}, SkillSetEntityTarget{}, WindUp())));
       }},
      {"TimedExecuteSelection", [](const PerkEntry& perk) {
         Filter health = std::make_shared<FilterUnitHealth>(perk.Number("HpTreshold"));
         Filter weakened = std::make_shared<FilterAnd>(unitOnly, health);
         return When(ConditionTimedWaiting{},
                     If(ConditionTimedIsTime{},
                        SkillTargetRandomAoE{{.Range = perk.Number("Range"), .Filter = weakened}},
                        If(ConditionSkillTargetExists{}, SkillSetEntityTarget{}, WindUp())
                            .Else(SkillLog{"no valid target found"})));
       }},

      // Against the others.
      {"TimedExecute", [](const PerkEntry&) {
         return TimedExecution(SkillTargetEntityTarget{},
                               If(ConditionEntityExists{EffectTarget}, SkillActionDamage{EffectTargetHealth}),
                               SkillPlayCastEffect{"Execute"},
                               Recover());
       }},
      {"AoEDamage", [](const PerkEntry& perk) {
         return TimedExecution(SkillTargetAoE{.Range = perk.Number("Range")},
                               SkillActionScaleValue{.Ratio = perk.Number("Ratio"), .From = SourceAttack},
                               SkillActionDamage{},
                               SkillPlayCastEffect{perk.Text("SkillName")},
                               Recover());
       }},
      {"ChillWave", [](const PerkEntry& perk) {
         return TimedExecution(SkillTargetAoE{.Range = perk.Number("Range")},
                               SkillKnockback{perk.Number("KnockbackDistance", 0)},
                               SkillApplyStatus{UnitStatuses::Slow, perk.Milliseconds("Duration")},
                               SkillPlayCastEffect{"CastWaveOfIce"},
                               SkillAddAttackCooldownToSource{},
                               SkillActionDamage{SourceAttack},
                               SkillClearSchedule{});
       }},
      // On a blow that it deals, all around take a share of it instead. Any other event has no damage to share.
      {"TimedWhack", [](const PerkEntry& perk) {
         return TimedExecution(SkillTargetAoE{.Range = perk.Number("Range")},
                               SkillApplyStatus{perk.Status(), perk.Milliseconds("Duration")},
                               SkillActionScaleValue{.Ratio = perk.Number("DamageRatio")},
                               SkillActionDamage{},
                               SkillKnockback{perk.Number("KnockbackDistance")},
                               Recover());
       }},
      {"TimedPolymorph", [](const PerkEntry& perk) {
         float splash = perk.Number("EffectRange");
         return TimedExecution(SkillLog{"Polymorph"},
                               SkillTargetLocalizedRandomAoE{{.Range = perk.Number("Range"), .Filter = unitOnly},
                                                             splash},
                               If(ConditionSkillTargetExists{},
                                  SkillPlayCastEffect{"CastChicken"},
                                  SkillApplyStatus{UnitStatuses::Chicken, perk.Milliseconds("Duration")}),
                               Recover());
       }},

      // For friends, or against the others, as the perk says.
      {"TimedStatus", [](const PerkEntry& perk) {
         return TimedExecution(SkillTargetRandomAoE{{.Range = perk.Number("Range"),
                                                     .Side = perk.Friendly(),
                                                     .Filter = aggressive,
                                                     .IgnoreSource = perk.Flag("IgnoreSelf")}},
                               If(ConditionSkillTargetExists{},
                                  SkillPlayCastEffect{perk.Text("EffectName")},
                                  SkillApplyStatus{perk.Status(), perk.Milliseconds("Duration")}),
                               Recover());
       }},
      {"TimedAoEStatus", [](const PerkEntry& perk) {
         UnitStatuses status = perk.Status();
         float splash = perk.Number("EffectSplashRange");
         return TimedExecution(SkillTargetLocalizedRandomAoE{{.Range = perk.Number("Range"),
                                                              .Side = perk.Friendly(),
                                                              .Filter = aggressive,
                                                              .IgnoreSource = perk.Flag("IgnoreSelf")},
                                                             splash},
                               If(ConditionSkillTargetExists{},
                                  CastOf("Cast", status),
                                  SkillApplyStatus{status, perk.Milliseconds("Duration")}),
                               Recover());
       }},

      // For friends.
      {"TimedHeal", [](const PerkEntry& perk) {
         int number = perk.Whole("Number");
         Filter woundedUnit = std::make_shared<FilterAnd>(unitOnly, wounded);
         return TimedExecution(SkillTargetRandomAoE{{.Range = perk.Number("Range"), .Side = RelativeSides::Same,
                                                     .Filter = woundedUnit},
                                                    number},
                               SkillPlayCastEffect{"CastHeal"},
                               SkillActionScaleValue{.Ratio = perk.Number("PowerRatio"), .From = SourceAttack},
                               SkillActionHeal{},
                               Recover());
       }},
      {"HealFirst", [](const PerkEntry& perk) {
         return TimedExecution(SkillTargetFirstFriendly{},
                               If(ConditionAnd{ConditionEntityExists{EffectTarget},
                                               ConditionNot{ConditionSkillTargetIsSource{}}},
                                  SkillPlayCastEffect{"CastHeal"},
                                  SkillActionScaleValue{perk.Number("HealedHPRatio"), EffectTargetMaxHealth},
                                  SkillActionHeal{}),
                               Recover());
       }},
      {"TimedCatapult", [](const PerkEntry& perk) {
         return TimedExecution(SkillTargetRandomAoE{{.Range = perk.Number("Range"), .Side = RelativeSides::Same,
                                                     .Filter = mobile, .IgnoreSource = true}},
                               If(ConditionSkillTargetExists{},
                                  SkillMoveSkillTargets{.Ahead = perk.Number("TeleportRange")},
                                  SkillUpdateVisualPos{},
                                  SkillPlayCastEffect{"CastTeleportEnd"}),
                               Recover());
       }},
      {"TimedResurrection", [](const PerkEntry& perk) {
         return TimedExecution(SkillLog{"Ressurrection"},
                               SkillClearTargets{},
                               SkillRessurectUnit{.Amount = perk.Whole("Count"), .HpRatio = perk.Number("HpRatio")},
                               SkillPlayCastEffect{"CastRessurection"},
                               Recover(),
                               SkillForEachAsTarget{Do(If(ConditionHasPerk{"Champion"}, championShield))});
       }},

      // For itself and its summoner.
      {"TimedEnergyPump", [](const PerkEntry& perk) {
         return TimedExecution(SkillTargetSelf{},
                               SkillPlayCastEffect{"CastEnergyPump"},
                               SkillEnergyChange{perk.Number("EnergyGain")},
                               Recover());
       }},
      {"TimedSelfStatus", [](const PerkEntry& perk) {
         UnitStatuses status = perk.Status();
         return TimedExecution(SkillTargetSelf{},
                               CastOf("Cast", status),
                               SkillApplyStatus{status, perk.Milliseconds("Duration")},
                               Recover());
       }},
      {"TimedAlchemist", [](const PerkEntry& perk) {  // What the potion does, nobody knows beforehand.
         SkillAddAura healing{AuraTypes::HealingAura, perk.Number("HealWeight"), perk.Number("HealRatio")};
         SkillAddAura fire{AuraTypes::FireAura, perk.Number("FireWeight"), perk.Number("FireRatio")};
         SkillAddAura slow{AuraTypes::StatusAura, perk.Number("SlowWeight"), 0, UnitStatuses::Slow};
         auto explode = Do(SkillTargetSelf{},
                           SkillPlayCastEffect{"CastAlchemistSuicide"},
                           SkillActionDamage{SourceMaxHealth});
         return TimedExecution(SkillTargetSelf{},
                               SkillPlayCastEffect{"CastUsePotion"},
                               SkillRandomBranch{Branch{2, healing}, Branch{2, fire}, Branch{2, slow},
                                                 Branch{perk.Flag("Explodes") ? 1 : 0, explode}},
                               Recover());
       }},
  };
  // clang-format on
  return perks;
}

}  // namespace App::Battle::Skills
