/*
 * Builds the triggers for perks from the fields of their entries. A table pairs each perk's name
 * with a function that reads the fields once and returns a condition followed by steps, which run
 * later, when an event occurs. The order of the steps matters: a targeting step selects the
 * entities for the actions after it, and a scaling step stores the amount that a later damage or
 * heal step uses. Amounts that must not replace the event's own value go to Value2. Perks that
 * should act once start with a ConditionCounter.
 */
#include "battle/sim/status_manager.h"
#include "battle/sim/trait_decoder.h"
#include "battle/skills/recipes.h"

// Perks for damage, statuses, auras, deaths and attack speed.
namespace App::Battle::Skills {
namespace {

// An ordinary duration of 1000 seconds, not a special value that means "forever".
constexpr int endlessMs = 1000000;

// Met if the event has an attacker: a projectile, or a living entity that can fight.
const auto hasAttacker = ConditionOr{ConditionIsUnit{Source}, ConditionIsProjectile{Source}};

// Sets only the ratio, so what is scaled and where the result goes are left to the defaults of
// SkillActionScaleValue.
SkillActionScaleValue DamageBonus(const PerkEntry& perk) { return {.Ratio = perk.Float("Bonus")}; }

// `trait` is a bit mask and must not be 0, because ConditionTraitMatch would then accept every
// unit.
Trigger TraitKiller(const PerkEntry& perk, int trait) {
  return When(ConditionTraitMatch{.TraitMask = trait}, SkillTargetNormal{}, DamageBonus(perk));
}

// Returns the side that gets the status: harmful statuses are for opponents, all others for allies.
RelativeSides GetAffectedSide(UnitStatuses status) {
  // Because the side follows from the status, the perks that use this function need no field for
  // the side.
  return StatusManager::IsStatusHostile(status) ? RelativeSides::Opposite : RelativeSides::Same;
}

// Reads the "Aura" field, which is "Heal" or "Damage".
AuraTypes ReadAura(const PerkEntry& perk) {
  // The comparison is case-sensitive. Any other text throws while the perk is being built, so a
  // wrong entry is noticed before an event occurs.
  std::string aura = perk.Text("Aura");
  if (aura == "Heal") return AuraTypes::HealingAura;
  if (aura == "Damage") return AuraTypes::FireAura;
  throw UnsupportedPerk("Unknown aura, expected Heal or Damage: " + aura);
}

// A negative amount takes energy away. The counter's default limit of 1 lets the perk act on the
// first check only, so the energy doesn't change again if the event recurs.
Trigger EnergyPerk(float energy, const char* effect) {
  return When(ConditionCounter{}, SkillTargetSelf{}, SkillEnergyChange{energy}, SkillPlayCastEffect{effect});
}

}  // namespace

// An entry without "Chance" counts as certain, whereas one with 0.3 depends on a draw for each
// event.
Trigger StatusAttack(const PerkEntry& perk) {
  float chance = perk.Float("Chance", 1);
  UnitStatuses status = perk.Status();
  // With a chance of 1 or more, the perk always acts, and no random number is drawn.
  return When(ConditionRandomChance{.Chance = chance, .IsCertain = chance >= 1}, SkillTargetNormal{},
              SkillApplyStatus{status, perk.Milliseconds("Duration")}, CastEffectFor("StatusHit", status));
}

// The area lies around the target rather than the attacker. The attacker may still stand inside
// it, which is why IgnoreSource is set.
Trigger AoEStatusAttack(const PerkEntry& perk) {
  UnitStatuses status = perk.Status();
  return When(ConditionAlways{},
              SkillTargetAoE{.Range = perk.Float("BonusRange"), .IgnoreSource = true, .CenterAroundTarget = true},
              SkillApplyStatus{status, perk.Milliseconds("Duration")}, CastEffectFor("StatusHit", status));
}

// A target with an unstoppable power of 0.5 or more stays in place. One without that component is
// pushed, since ConditionUnstoppable isn't met for it.
Trigger KnockbackOnAttack(const PerkEntry& perk) {
  return When(ConditionNot{ConditionUnstoppable{0.5F}}, SkillTargetNormal{}, SkillKnockback{perk.Float("Distance")});
}

// The array is static because the returned span only refers to it; a local array would be gone
// after the return.
std::span<const PerkType> DamagePerks() {
  // Formatting is turned off so that each step of a perk gets its own line.
  // clang-format off
  static const PerkType perks[] = {
      // Bonus damage to certain targets, or damage in proportion to the target's health.
      {"CharacterKiller", [](const PerkEntry& perk) {
         return When(ConditionIsCharacter{}, SkillTargetNormal{}, DamageBonus(perk));
       }},
      {"FactionKiller", [](const PerkEntry& perk) {
         return TraitKiller(perk, TraitDecoder::GetTraitForFaction(perk.Text("Faction")));
       }},
      {"SizeKiller", [](const PerkEntry& perk) {
         return TraitKiller(perk, TraitDecoder::GetTraitForSize(perk.Text("Size")));
       }},
      {"RarityKiller", [](const PerkEntry& perk) {
         return TraitKiller(perk, TraitDecoder::GetTraitForRarity(perk.Text("Rarity")));
       }},
      {"StatusKiller", [](const PerkEntry& perk) {
         return When(ConditionStatusMatch{perk.Status()}, SkillTargetNormal{}, DamageBonus(perk));
       }},
      {"CharacterFlayer", [](const PerkEntry& perk) {
         // With a ratio of 0.1, a target that has 200 of 1000 health yields 100 if FromMax is set,
         // and 20 otherwise.
         ValueGetter health = perk.Flag("FromMax") ? TargetMaxHealth : TargetHealth;
         return When(ConditionIsCharacter{}, SkillActionScaleValue{.Ratio = perk.Float("Ratio"), .From = health});
       }},

      // Damage that heals the attacker, or is reflected back at them.
      {"LifeLeech", [](const PerkEntry& perk) {
         // The healing goes to Value2 so that the hit keeps its own value: a hit of 40 with a
         // ratio of 0.5 heals 20 and remains 40.
         return When(ConditionAlways{},
                     SkillTargetSelf{},
                     SkillActionScaleValue{.Ratio = perk.Float("Ratio"), .To = &SkillContext::Value2},
                     SkillActionHeal{Value2});
       }},
      {"Revenge", [](const PerkEntry& perk) {
         // The unit with this perk is the event's target here, so Source is its attacker. An
         // attacker without stats or health is skipped, as there would be nothing to damage.
         return WhenTarget(ConditionIsUnit{Source},
                           SkillTargetSelf{},  // The event's source, which is the attacker.
                           SkillActionScaleValue{.Ratio = perk.Float("Ratio"), .To = &SkillContext::Value2},
                           SkillActionDamage{Value2});
       }},

      // Statuses and knockbacks.
      {"StatusAttack", StatusAttack},
      {"KnockbackOnAttack", KnockbackOnAttack},
      {"AoEStatusOnSpawn", [](const PerkEntry& perk) {
         UnitStatuses status = perk.Status();
         return When(ConditionAlways{},
                     SkillTargetAoE{.Range = perk.Float("Range"), .Side = GetAffectedSide(status)},
                     SkillApplyStatus{status, perk.Milliseconds("Duration")});
       }},
      {"SelfStatusOnHealthLoss", [](const PerkEntry& perk) {
         // Both conditions name Source, because they would check the event's target by default. A
         // HealthRatio of 0.5 is met at 50 of 100 health.
         return When(ConditionAnd{ConditionNot{ConditionStatusMatch{UnitStatuses::Berserk, Source}},
                                  ConditionHealthLevel{perk.Float("HealthRatio"), Source}},
                     SkillTargetSelf{},
                     SkillApplyStatus{perk.Status(), perk.Milliseconds("Duration")});
       }},
      {"HalfHealthBerserk", [](const PerkEntry&) {
         // Checks no health itself, so the moment depends entirely on the event that the entry is
         // attached to.
         return When(ConditionAlways{}, SkillTargetSelf{}, SkillApplyStatus{UnitStatuses::Berserk, endlessMs});
       }},

      // Auras.
      {"PulsingAura", [](const PerkEntry& perk) {
         // The counter lets the unit add its aura once; with ConditionAlways, each further event
         // would add another.
         AuraTypes aura = ReadAura(perk);
         return When(ConditionCounter{},
                     SkillAddAura{aura, perk.Float("Range"), perk.Float("Ratio"), UnitStatuses::None});
       }},
      {"StatusAura", [](const PerkEntry& perk) {
         return When(ConditionCounter{}, SkillAddAura{AuraTypes::StatusAura, perk.Float("Range"),
                                                      perk.Float("Ratio"), perk.Status()});
       }},
      {"AuraPulse", [](const PerkEntry& perk) {
         // The two kinds of pulse share the power, for example 50 attack at a ratio of 0.2 gives
         // 10, but need different targets and actions.
         bool isHealing = ReadAura(perk) == AuraTypes::HealingAura;
         float range = perk.Float("Range");
         SkillActionScaleValue power{.Ratio = perk.Float("Ratio"), .From = SourceAttack};
         if (!isHealing) {
           return WhenTarget(hasAttacker, SkillTargetAoE{.Range = range}, power, SkillActionDamage{});
         }
         // Healing has to name the attacker's own side, and the filter narrows it down to allies
         // that can use it.
         return WhenTarget(hasAttacker,
                           SkillTargetAoE{.Range = range, .Side = RelativeSides::Same, .Filter = wounded},
                           power,
                           SkillActionHeal{});
       }},

      // Deaths, and units that sacrifice themselves.
      {"SelfRessurection", [](const PerkEntry& perk) {
         // Works once: on a second check the counter is 2, so neither the healing nor the
         // interrupt happens. The amount comes from full health, so 1000 at a ratio of 0.3
         // restores 300.
         return When(ConditionCounter{},
                     SkillTargetSelf{},
                     SkillActionScaleValue{.Ratio = perk.Float("Ratio"), .From = SourceMaxHealth},
                     SkillActionHeal{},
                     If(ConditionHasPerk{"Champion", Source}, championShield),
                     SkillInterrupt{});
       }},
      {"BombOnDeath", [](const PerkEntry& perk) {
         // The unit itself is selected only after the damage, for the effect. Selected earlier, it
         // would take the damage in place of the area's targets.
         Filter filter = perk.Filter();
         return When(ConditionCounter{},
                     SkillTargetAoE{.Range = perk.Float("Range"), .Side = perk.Side(),
                                    .Filter = filter},
                     SkillActionScaleValue{perk.Float("Ratio"), SourceAttack, &SkillContext::Value2},
                     SkillActionDamage{Value2},
                     SkillTargetSelf{},
                     SkillPlayCastEffect{perk.Text("EffectName")});
       }},
      {"BombOnAttack", [](const PerkEntry& perk) {
         // Two amounts are in use. The unit first deals its full health to itself, then the area
         // takes the scaled attack from Value2. With 300 health, 40 attack and a ratio of 2, that
         // is 300 and 80. The area must be selected after the first damage step, or its targets
         // would take the 300.
         return When(ConditionCounter{},
                     SkillTargetSelf{},
                     SkillActionCopyValue{SourceMaxHealth},
                     SkillActionDamage{.ignoreSkills = true},
                     SkillTargetAoE{.Range = perk.Float("Range")},
                     SkillActionScaleValue{perk.Float("Ratio"), SourceAttack, &SkillContext::Value2},
                     SkillPlayCastEffect{perk.Text("EffectName", "CastBomb")},
                     SkillActionDamage{Value2},
                     SkillInterrupt{});
       }},
      {"AoEStatusOnDeath", [](const PerkEntry& perk) {
         // "Param" is optional, and 0 is passed without it.
         UnitStatuses status = perk.Status();
         return When(ConditionCounter{},
                     SkillTargetAoE{.Range = perk.Float("Range"), .Side = GetAffectedSide(status)},
                     SkillApplyStatus{status, perk.Milliseconds("Duration"), perk.Float("Param", 0)},
                     CastEffectFor("CastAoE", status));
       }},
      {"AoEKnockbackOnDeath", [](const PerkEntry& perk) {
         return When(ConditionCounter{},
                     SkillTargetAoE{.Range = perk.Float("Range")},
                     SkillKnockback{perk.Float("KnockbackDistance")},
                     SkillPlayCastEffect{"CastAoEKnockback"});
       }},
      {"EnergyBackfire", [](const PerkEntry& perk) {
         // The entry holds the loss as a positive number, so it is negated here: 2 becomes a
         // change of -2.
         return EnergyPerk(-perk.Float("LostEnergy"), "CastEnergyBackfire");
       }},
      {"EnergyOnDeath", [](const PerkEntry& perk) {
         return EnergyPerk(float(perk.Int("Energy")), "CastEnergyPump");
       }},

      // Attack speed. FrenzyStep and FrenzyReset have to be entries of the same perk, because they share its counter.
      {"FrenzyStep", [](const PerkEntry& perk) {
         // Speed is added while the counter is below the limit. With a Maximum of 4, checks 1 to 3
         // each add an increment, and from the fourth on none is added. StayEnabled holds the
         // counter there; otherwise it would run past the limit and speed would be added again.
         return When(ConditionNot{ConditionCounter{.Limit = perk.Int("Maximum"), .StayEnabled = true}},
                     SkillTargetSelf{},
                     SkillAddAttackSpeed{perk.Float("Increment")});
       }},
      {"FrenzyReset", [](const PerkEntry& perk) {
         // Resetting the counter lets FrenzyStep add speed again. Without it, a unit that has
         // reached the maximum would lose speed here and never regain it.
         return When(ConditionAlways{},
                     SkillTargetSelf{},
                     SkillRemoveAttackSpeed{perk.Float("Decrement")},
                     SkillCounterReset{});
       }},
      {"ReloadPeriod", [](const PerkEntry& perk) {
         // With 3 attacks, the cooldown is added on checks 3, 6, 9 and so on, because Repeat
         // restarts the counter. "OptionalStatus" is read only if the entry has it.
         return When(ConditionCounter{.Limit = perk.Int("Attacks"), .Repeat = true},
                     SkillAddAttackCooldownToSource{
                         .Scale = perk.Float("DelayScale"),
                         .Duration = perk.Int("Duration", 0),  // Unlike other durations, this field is in milliseconds.
                         .CooldownOnly = false,
                         .CooldownSameAsIdle = true,
                         .status = perk.Has("OptionalStatus") ? perk.Status("OptionalStatus") : UnitStatuses::None});
       }},
  };
  // clang-format on
  return perks;
}

}  // namespace App::Battle::Skills
