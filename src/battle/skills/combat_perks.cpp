#include "battle/skills/effect_scripts.h"
#include "battle/skills/recipes.h"

// Perks that directly change how a unit attacks, chooses its target or moves.
namespace App::Battle::Skills {
namespace {

constexpr int chargeMs = 30000;

// Met if any of the targets can't be pushed. In that case, none of them is pushed.
const auto cantBePushed = ConditionOr{ConditionAnyHasPerk{"MovingFront"}, ConditionAnyHasPerk{"#Unmovable"}};

// The effect that follows a digging unit.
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

// The variant of CriticalDamage that acts on every n-th hit instead of at random. These perks have no "Chance" field,
// and their damage factor is in "Ratio" instead of "BonusDamageRatio".
Trigger CountedCriticalDamage(const PerkEntry& perk) {
  return When(ConditionAlways{}, SkillTargetNormal{}, SkillActionScaleValue{perk.Float("Ratio")});
}

std::span<const PerkType> CombatPerks() {
  // Formatting is turned off so that each step of a perk gets its own line.
  // clang-format off
  static const PerkType perks[] = {
      // Attacks.
      {"CriticalDamage", [](const PerkEntry& perk) {
         return When(ConditionRandomChance{perk.Float("Chance")}, SkillTargetNormal{},
                     SkillActionScaleValue{perk.Float("BonusDamageRatio")});
       }},
      {"ChanceAoEDamage", [](const PerkEntry& perk) {
         float chance = perk.Float("Chance");
         return When(ConditionRandomChance{.Chance = chance, .IsCertain = chance >= 1},
                     SkillTargetAoE{.Range = perk.Float("Range"), .CenterAroundTarget = true},
                     SkillActionCopyValue{SourceAttack},
                     SkillPlayCastEffect{perk.Text("SkillName")},
                     SkillActionDamage{},
                     SkillInterrupt{});
       }},
      {"BouncingProjectile", [](const PerkEntry& perk) {
         // The field is required, but its value isn't used: the shooter's range determines how far the projectile
         // bounces.
         perk.Float("BounceRange");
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

      // In stealth, the unit walks up to the farthest enemy unit. Its first hit deals more damage.
      {"AssassinLurk", [](const PerkEntry&) {
         return When(ConditionStatusMatch{UnitStatuses::Stealth, Source},
                     SkillTargetFurthest{.CustomFilter = unitOnly, .ExtraRange = 100},
                     If(ConditionTargetExists{},
                        Unless(ConditionTargetInRange{}, SkillInterrupt{}, SkillTargetSelf{}, SkillMove{}))
                         .Else(TargetEnemyPlayer{}));
       }},
      {"AssassinStrike", [](const PerkEntry& perk) {
         return When(ConditionStatusMatch{UnitStatuses::Stealth, Source},
                     SkillTargetSelf{},
                     SkillRemoveStatus{UnitStatuses::Stealth},
                     If(ConditionIsUnit{}, SkillActionScaleValue{perk.Float("DamageRatio")}));
       }},

      // The unit starts to run if all opponents are far away. Its first attack after that pushes nearby opponents back.
      // ChargeMove and ChargeStrike have to be entries of the same perk, because they share its counter.
      {"ChargeMove", [](const PerkEntry& perk) {
         ConditionTargetInRange isOpponentNear{.ExtraRange = perk.Float("MinDistance"), .Any = true};
         return When(ConditionAnd{ConditionNot{ConditionStatusMatch{UnitStatuses::Haste, Source}},
                                  ConditionNot{isOpponentNear}},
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

      // The unit pushes opponents along in front of it.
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
                         .Else(Unless(ConditionTargetInRange{.Any = true}, SkillInterrupt{})));
       }},
      {"ProtectorAttack", [](const PerkEntry& perk) {
         return When(ConditionPlayerInRange{RelativeSides::Same, perk.Float("WalkDistance")}, SkillInterrupt{});
       }},

      // These perks move the unit past others.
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
         // The field is required, but its value isn't used: the barrel deals as much damage as the unit.
         perk.Float("DamageRatio");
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
