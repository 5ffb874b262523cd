/*
 * Maps perk names to functions that build a perk's chain of actions from its parameters. The first
 * entries decide when an ability starts and lead to WindUp(), and the later ones wrap the
 * ability's work in TimedExecution. The steps of a chain work together through the SkillContext: a
 * target step chooses who is affected, a scaling step computes an amount, and the damage, heal and
 * status steps use both, so their order matters. Parameters are read while the chain is built, so
 * a running chain works with fixed numbers.
 */
#include "battle/skills/recipes.h"

// Timed abilities, and further ways to start them.
namespace App::Battle::Skills {

// The table is built on the first call and lives until the program ends, so callers can keep the
// returned span.
std::span<const PerkType> TimedPerks() {
  // Formatting is turned off so that each step of a perk gets its own line.
  // clang-format off
  static const PerkType perks[] = {
      // Starting an ability.
      {"AttackCounter", [](const PerkEntry& perk) {
         // Count is the limit of a repeating counter, so the ability can start again and again
         // during a battle.
         return When(ConditionCounter{.Limit = perk.Int("Count"), .Repeat = true}, WindUp());
       }},
      {"TimedOneTimeTrigger", [](const PerkEntry&) {
         // The counter is nested inside the time check, so it is only consulted once the time has
         // come. The target is set before WindUp() so that it is already known when the wind-up
         // starts.
         return When(ConditionTimedWaiting{},
                     If(ConditionTimedIsTime{}, If(ConditionCounter{}, SkillSetEntityTarget{}, WindUp())));
       }},
      {"TimedExecuteSelection", [](const PerkEntry& perk) {
         // The filters are created once per perk and then shared by pointer. The field name has to
         // match the perk's data letter by letter, including the spelling "HpTreshold".
         Filter lowHealth = std::make_shared<FilterUnitHealth>(perk.Float("HpTreshold"));
         Filter weakenedUnit = std::make_shared<FilterAnd>(unitOnly, lowHealth);
         // Chooses the victim before the wind-up, not after it. RandomCount keeps its default of
         // 1, so one weakened opponent is picked and stored as the unit's target, where
         // TimedExecute finds it through SkillTargetEntityTarget. Without a victim, only the log
         // entry is written and no wind-up starts.
         return When(ConditionTimedWaiting{},
                     If(ConditionTimedIsTime{},
                        SkillTargetRandomAoE{{.Range = perk.Float("Range"), .Filter = weakenedUnit}},
                        If(ConditionSkillTargetExists{}, SkillSetEntityTarget{}, WindUp())
                            .Else(SkillLog{"no valid target found"})));
       }},

      // Against opponents.
      {"TimedExecute", [](const PerkEntry&) {
         // The target was chosen before the wind-up and can be gone by now, so its existence is
         // checked before its health is read as the damage amount. The cast effect and Recover()
         // are outside the If and run in either case.
         return TimedExecution(SkillTargetEntityTarget{},
                               If(ConditionEntityExists{EffectTarget}, SkillActionDamage{EffectTargetHealth}),
                               SkillPlayCastEffect{"Execute"},
                               Recover());
       }},
      {"AoEDamage", [](const PerkEntry& perk) {
         // The scaling step has to precede SkillActionDamage, which has no amount of its own here
         // and takes the scaled value. For example, an attack of 40 with a Ratio of 1.5 deals 60
         // to each opponent in range.
         return TimedExecution(SkillTargetAoE{.Range = perk.Float("Range")},
                               SkillActionScaleValue{.Ratio = perk.Float("Ratio"), .From = SourceAttack},
                               SkillActionDamage{},
                               SkillPlayCastEffect{perk.Text("SkillName")},
                               Recover());
       }},
      {"ChillWave", [](const PerkEntry& perk) {
         // KnockbackDistance is optional and defaults to 0. The damage is the plain attack value,
         // so no scaling step is needed. Unlike its neighbours, this perk ends by adding the
         // attack cooldown and clearing the schedule instead of calling Recover().
         return TimedExecution(SkillTargetAoE{.Range = perk.Float("Range")},
                               SkillKnockback{perk.Float("KnockbackDistance", 0)},
                               SkillApplyStatus{UnitStatuses::Slow, perk.Milliseconds("Duration")},
                               SkillPlayCastEffect{"CastWaveOfIce"},
                               SkillAddAttackCooldownToSource{},
                               SkillActionDamage{SourceAttack},
                               SkillClearSchedule{});
       }},
      // Replaces a hit on one target: all opponents around the attacker take the hit's damage, multiplied by
      // DamageRatio. Only works with OnApplyingDamage, because other events don't provide the damage.
      {"TimedWhack", [](const PerkEntry& perk) {
         // The scaling step has no From, so it starts from the value that the event supplied: a
         // hit of 80 with a DamageRatio of 0.5 deals 40 to each opponent. KnockbackDistance has no
         // default here, in contrast to ChillWave.
         return TimedExecution(SkillTargetAoE{.Range = perk.Float("Range")},
                               SkillApplyStatus{perk.Status(), perk.Milliseconds("Duration")},
                               SkillActionScaleValue{.Ratio = perk.Float("DamageRatio")},
                               SkillActionDamage{},
                               SkillKnockback{perk.Float("KnockbackDistance")},
                               Recover());
       }},
      {"TimedPolymorph", [](const PerkEntry& perk) {
         // Works as a switch rather than a distance: 0 affects only the chosen unit, while a
         // positive value adds the units around it. With an EffectRange of 2 and a Range of 5,
         // units up to 5 away from the chosen one are included.
         float splashRange = perk.Float("EffectRange");
         return TimedExecution(SkillLog{"Polymorph"},
                               SkillTargetLocalizedRandomAoE{{.Range = perk.Float("Range"), .Filter = unitOnly},
                                                             splashRange},
                               If(ConditionSkillTargetExists{},
                                  SkillPlayCastEffect{"CastChicken"},
                                  SkillApplyStatus{UnitStatuses::Chicken, perk.Milliseconds("Duration")}),
                               Recover());
       }},

      // For allies or against opponents, depending on the perk.
      {"TimedStatus", [](const PerkEntry& perk) {
         // Affects one random entity, because RandomCount isn't given. The side comes from the
         // perk, so the same code serves both buffs and debuffs; IgnoreSelf matters when the side
         // is the unit's own. Recover() is outside the If, so the unit also recovers if nobody was
         // in range.
         return TimedExecution(SkillTargetRandomAoE{{.Range = perk.Float("Range"),
                                                     .Side = perk.SideFromFriendly(),
                                                     .Filter = aggressive,
                                                     .IgnoreSource = perk.Flag("IgnoreSelf")}},
                               If(ConditionSkillTargetExists{},
                                  SkillPlayCastEffect{perk.Text("EffectName")},
                                  SkillApplyStatus{perk.Status(), perk.Milliseconds("Duration")}),
                               Recover());
       }},
      {"TimedAoEStatus", [](const PerkEntry& perk) {
         // Kept in a variable because both the cast effect and the applied status depend on it and
         // have to agree.
         UnitStatuses status = perk.Status();
         float splashRange = perk.Float("EffectSplashRange");
         // Differs from TimedStatus in two ways: a positive splash range spreads the status around
         // the chosen entity, and the cast effect is derived from the status instead of being
         // named by the perk.
         return TimedExecution(SkillTargetLocalizedRandomAoE{{.Range = perk.Float("Range"),
                                                              .Side = perk.SideFromFriendly(),
                                                              .Filter = aggressive,
                                                              .IgnoreSource = perk.Flag("IgnoreSelf")},
                                                             splashRange},
                               If(ConditionSkillTargetExists{},
                                  CastEffectFor("Cast", status),
                                  SkillApplyStatus{status, perk.Milliseconds("Duration")}),
                               Recover());
       }},

      // For allies.
      {"TimedHeal", [](const PerkEntry& perk) {
         // Passed as RandomCount, so up to this many wounded allies are healed by one cast.
         int targetCount = perk.Int("Number");
         Filter woundedUnit = std::make_shared<FilterAnd>(unitOnly, wounded);
         // The amount depends on the healer's attack, not on the patient's health: an attack of 50
         // with a PowerRatio of 0.8 heals 40. IgnoreSource stays false, so a wounded healer isn't
         // excluded.
         return TimedExecution(SkillTargetRandomAoE{{.Range = perk.Float("Range"), .Side = RelativeSides::Same,
                                                     .Filter = woundedUnit},
                                                    targetCount},
                               SkillPlayCastEffect{"CastHeal"},
                               SkillActionScaleValue{.Ratio = perk.Float("PowerRatio"), .From = SourceAttack},
                               SkillActionHeal{},
                               Recover());
       }},
      {"HealFirst", [](const PerkEntry& perk) {
         // SkillTargetFirstFriendly can't be given a filter and may select the unit itself, so the
         // condition rules that out afterwards. The amount is a share of the ally's maximum
         // health: 200 with a HealedHPRatio of 0.25 heals 50.
         return TimedExecution(SkillTargetFirstFriendly{},
                               If(ConditionAnd{ConditionEntityExists{EffectTarget},
                                               ConditionNot{ConditionSkillTargetIsSource{}}},
                                  SkillPlayCastEffect{"CastHeal"},
                                  SkillActionScaleValue{perk.Float("HealedHPRatio"), EffectTargetMaxHealth},
                                  SkillActionHeal{}),
                               Recover());
       }},
      {"TimedCatapult", [](const PerkEntry& perk) {
         // The move comes first, so that the visual update and the effect after it use the new
         // position. The unit never catapults itself, because IgnoreSource is set.
         return TimedExecution(SkillTargetRandomAoE{{.Range = perk.Float("Range"), .Side = RelativeSides::Same,
                                                     .Filter = mobile, .IgnoreSource = true}},
                               If(ConditionSkillTargetExists{},
                                  SkillMoveSkillTargets{.Ahead = perk.Float("TeleportRange")},
                                  SkillUpdateVisualPos{},
                                  SkillPlayCastEffect{"CastTeleportEnd"}),
                               Recover());
       }},
      {"TimedResurrection", [](const PerkEntry& perk) {
         // Targets left over from earlier actions are cleared first, because the loop at the end
         // visits all targets and would otherwise shield those too. Only units with the "Champion"
         // perk get the shield.
         return TimedExecution(SkillLog{"Ressurrection"},
                               SkillClearTargets{},
                               SkillRessurectUnit{.Amount = perk.Int("Count"), .HpRatio = perk.Float("HpRatio")},
                               SkillPlayCastEffect{"CastRessurection"},
                               Recover(),
                               SkillForEachAsTarget{Do(If(ConditionHasPerk{"Champion"}, championShield))});
       }},

      // For the unit itself and its summoner.
      {"TimedEnergyPump", [](const PerkEntry& perk) {
         return TimedExecution(SkillTargetSelf{},
                               SkillPlayCastEffect{"CastEnergyPump"},
                               SkillEnergyChange{perk.Float("EnergyGain")},
                               Recover());
       }},
      {"TimedSelfStatus", [](const PerkEntry& perk) {
         UnitStatuses status = perk.Status();
         // The unit is its own target, so there is no search that could come up empty and no
         // existence check.
         return TimedExecution(SkillTargetSelf{},
                               CastEffectFor("Cast", status),
                               SkillApplyStatus{status, perk.Milliseconds("Duration")},
                               Recover());
       }},
      // The potion has a random effect. Despite their names, the fields "HealWeight", "FireWeight" and "SlowWeight" are
      // the ranges of the auras, not the weights of the random choice.
      {"TimedAlchemist", [](const PerkEntry& perk) {
         SkillAddAura healing{AuraTypes::HealingAura, perk.Float("HealWeight"), perk.Float("HealRatio")};
         SkillAddAura fire{AuraTypes::FireAura, perk.Float("FireWeight"), perk.Float("FireRatio")};
         // The third argument is the ratio, which the other two auras read from the perk. It is 0
         // here because this aura works through its status.
         SkillAddAura slow{AuraTypes::StatusAura, perk.Float("SlowWeight"), 0, UnitStatuses::Slow};
         // Selects the unit itself again, so that the branch doesn't rely on earlier steps. Damage
         // equal to its maximum health is enough to kill it even when it is unhurt, unless
         // something reduces the damage.
         auto explode = Do(SkillTargetSelf{},
                           SkillPlayCastEffect{"CastAlchemistSuicide"},
                           SkillActionDamage{SourceMaxHealth});
         // The first value of each branch is its weight. If the perk has Explodes, the weights add
         // up to 7, so each aura has a chance of 2/7 and the explosion 1/7. Otherwise the
         // explosion has weight 0 and each aura has a chance of 1/3.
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
