#include "battle/skills/effect_scripts.h"
#include "battle/skills/recipes.h"

// Perks that change on the spot how a unit strikes, aims and moves.
namespace App::Battle::Skills {
namespace {

constexpr int chargeMs = 30000;

// Nobody pushes a unit that can't be pushed, nor those who stand beside it.
const auto cantBePushed = ConditionOr{ConditionAnyHasPerk{"MovingFront"}, ConditionAnyHasPerk{"#Unmovable"}};

// What a digging unit leaves in its wake.
struct Barrel {
  float knockbackRange;
  int slowDuration;
  bool ignoreCharacter;
  std::shared_ptr<EffectStats> operator()(const SkillContext& context) const {
    auto extras = std::make_shared<Processors::EffectLogic::EffectBarrelParams>();
    extras->Source = context.Source;
    extras->KnockbackRange = knockbackRange;
    extras->SlowDuration = slowDuration;
    extras->IgnoreCharacter = ignoreCharacter;
    auto barrel = std::make_shared<EffectStats>();
    barrel->Type = "Barrel";
    barrel->Extras = extras;
    barrel->LogicOnly = true;
    barrel->Power = SourceAttack(context);
    return barrel;
  }
};

}  // namespace

// What every third blow of a unit can be, too: that entry says "Ratio" and leaves nothing to chance.
Trigger CountedCriticalDamage(const PerkEntry& perk) {
  return When(ConditionAlways{}, SkillTargetNormal{}, SkillActionScaleValue{perk.Float("Ratio")});
}

std::span<const PerkType> CombatPerks() {
  // One step a line.
  // clang-format off
  static const PerkType perks[] = {
      // Blows.
      {"CriticalDamage", [](const PerkEntry& perk) {
         return When(ConditionRandomChance{perk.Float("Chance")}, SkillTargetNormal{},
                     SkillActionScaleValue{perk.Float("BonusDamageRatio")});
       }},
      {"ChanceAoEDamage", [](const PerkEntry& perk) {
         float chance = perk.Float("Chance");
         return When(ConditionRandomChance{.Chance = chance, .Certain = chance >= 1},
                     SkillTargetAoE{.Range = perk.Float("Range"), .CenterAroundTarget = true},
                     SkillActionCopyValue{SourceAttack},
                     SkillPlayCastEffect{perk.Text("SkillName")},
                     SkillActionDamage{},
                     SkillInterrupt{});
       }},
      {"BouncingProjectile", [](const PerkEntry& perk) {
         perk.Float("BounceRange");  // The shooter's own range decides.
         return When(ConditionNot{ConditionCounter{.Limit = perk.Int("Bounces")}},
                     TargetNextInRange{},
                     If(ConditionTargetExists{}, SkillBounceShot{}));
       }},
      {"RangedReduction", [](const PerkEntry& perk) {
         return WhenTarget(ConditionIsProjectile{Source}, SkillActionScaleValue{perk.Float("Ratio")});
       }},
      {"OneTimeStatus", [](const PerkEntry& perk) {
         return When(ConditionCounter{}, SkillInterrupt{}, SkillTargetSelf{},
                     SkillApplyStatus{perk.Status(), perk.Milliseconds("Duration"), perk.Float("StatusParam")});
       }},
      {"Interrupt", [](const PerkEntry&) { return When(ConditionAlways{}, SkillInterrupt{}); }},
      {"IgnoreUnits", [](const PerkEntry&) { return When(ConditionAlways{}, TargetEnemyPlayer{}); }},

      // In stealth it walks up to the farthest unit, and its first blow counts more.
      {"AssassinLurk", [](const PerkEntry&) {
         return When(ConditionStatusMatch{UnitStatuses::Stealth, Source},
                     SkillTargetFurthest{.CustomFilter = unitOnly, .ExtraRange = 100},
                     If(ConditionTargetExists{},
                        If(ConditionTargetInRange{}).Else(SkillInterrupt{}, SkillTargetSelf{}, SkillMove{}))
                         .Else(TargetEnemyPlayer{}));
       }},
      {"AssassinStrike", [](const PerkEntry& perk) {
         return When(ConditionStatusMatch{UnitStatuses::Stealth, Source},
                     SkillTargetSelf{},
                     SkillRemoveStatus{UnitStatuses::Stealth},
                     If(ConditionIsUnit{}, SkillActionScaleValue{perk.Float("DamageRatio")}));
       }},

      // Far from its opponents it runs, and its first blow from the run pushes them back. One perk holds both.
      {"ChargeMove", [](const PerkEntry& perk) {
         ConditionTargetInRange close{.ExtraRange = perk.Float("MinDistance"), .Any = true};
         return When(ConditionAnd{ConditionNot{ConditionStatusMatch{UnitStatuses::Haste, Source}}, ConditionNot{close}},
                     SkillTargetSelf{},
                     SkillApplyStatus{UnitStatuses::Haste, chargeMs},
                     SkillCounterReset{});
       }},
      {"ChargeStrike", [](const PerkEntry& perk) {
         return When(ConditionAnd{ConditionCounter{}, ConditionStatusMatch{UnitStatuses::Haste, Source}},
                     SkillTargetSelf{},
                     SkillRemoveStatus{UnitStatuses::Haste},
                     SkillTargetAoE{.Range = perk.Float("BonusRange"), .AddSourceRange = true},
                     SkillKnockback{perk.Float("KnockbackDistance")});
       }},

      // It pushes the others before it.
      {"MovingFront", [](const PerkEntry& perk) {
         return When(ConditionAlways{},
                     SkillTargetSelf{},
                     SkillMove{},
                     SkillTargetAoE{.Range = perk.Float("Range"), .Filter = unitOnly},
                     If(cantBePushed, SkillStop{})
                         .Else(SkillMoveSkillTargets{.Ahead = 0.1F}, SkillActionDamage{SourceAttack}));
       }},
      {"ProtectorPush", [](const PerkEntry& perk) {
         float range = perk.Float("Range");
         return When(ConditionAlways{},
                     If(ConditionPlayerInRange{RelativeSides::Same, perk.Float("WalkDistance")},
                        SkillTargetSelf{},
                        SkillMove{},
                        SkillTargetAoE{.Range = range, .Filter = unitOnly},
                        If(cantBePushed, SkillStop{}).Else(SkillMoveSkillTargets{.Ahead = range}))
                         .Else(If(ConditionTargetInRange{.Any = true}).Else(SkillInterrupt{})));
       }},
      {"ProtectorAttack", [](const PerkEntry& perk) {
         return When(ConditionPlayerInRange{RelativeSides::Same, perk.Float("WalkDistance")}, SkillInterrupt{});
       }},

      // It gets past the others.
      {"JumpForward", [](const PerkEntry& perk) {
         return When(ConditionAlways{},
                     If(ConditionAnd{ConditionTargetInRange{.ExtraRange = perk.Float("TriggerRange"), .Any = true},
                                     ConditionCounter{}},
                        SkillPlayCastEffect{"CastTeleportStart"},
                        SkillTargetSelf{},
                        SkillMoveSkillTargets{.Ahead = perk.Float("Distance")},
                        SkillUpdateVisualPos{},
                        SkillPlayCastEffect{"CastTeleportEnd"}));
       }},
      {"Molerider", [](const PerkEntry& perk) {
         perk.Float("DamageRatio");  // The barrel hits as hard as its unit.
         Barrel barrel{.knockbackRange = perk.Float("KnockbackRange"),
                       .slowDuration = perk.Milliseconds("StunDuration"),
                       .ignoreCharacter = perk.Flag("IgnoreCharacter", true)};
         return When(ConditionAlways{},
                     SkillTargetSelf{},
                     SkillMove{},
                     If(ConditionCounter{}, SkillInterrupt{}, SkillTargetEnemyPlayer{}, SkillRunEffect{barrel}));
       }},
  };
  // clang-format on
  return perks;
}

}  // namespace App::Battle::Skills
