#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/fields.h"
#include "data/battle_record.h"

namespace App::Battle {

struct UnitStats;

constexpr CombatSide FlipSide(CombatSide side) {
  if (side == CombatSide::Neutral) return side;
  return side == CombatSide::Player ? CombatSide::Enemy : CombatSide::Player;
}

// +1 for who fights toward the right end of the lane, -1 for everybody else.
constexpr float Forward(CombatSide side) { return side == CombatSide::Player ? 1.0F : -1.0F; }

enum class AnimationStates {
  None,
  ToIdle,
  ToRunning,
  ToStunned,
  ToDying,
  ToAttacking,
  ToSpecial,
  CharacterCast,
  CharacterSummon
};
ENUM_NAMES(AnimationStates, None, ToIdle, ToRunning, ToStunned, ToDying, ToAttacking, ToSpecial, CharacterCast,
           CharacterSummon)

enum class AuraTypes { None, FireAura, HealingAura, CustomPulsingAura, StatusAura };
ENUM_NAMES(AuraTypes, None, FireAura, HealingAura, CustomPulsingAura, StatusAura)

enum class UnitStatuses {
  None,
  Slow,
  Fear,
  Berserk,
  Enraged,
  Dazed,
  Haste,
  Invulnerable,
  Poison,
  PoisonImmunity,
  Chicken,
  Unstoppable,
  Zombie,
  MindControl,
  Stealth,
  Frozen,
  Decay
};
ENUM_NAMES(UnitStatuses, None, Slow, Fear, Berserk, Enraged, Dazed, Haste, Invulnerable, Poison, PoisonImmunity,
           Chicken, Unstoppable, Zombie, MindControl, Stealth, Frozen, Decay)
constexpr int UnitStatusCount = 17;

// What entities carry. Times are battle times in milliseconds unless they say "left"; speeds are lane units per
// millisecond.
namespace Components {

struct Animation {
  AnimationStates ChangedState = AnimationStates::None;  // Started, but not shown yet.
  AnimationStates CurrentState = AnimationStates::None;  // Started last.
};

// A summoner's energy, or how ready a card is.
struct Charging {
  float ChargeSpeedMs = 0;
  float CurrentCharge = 0;
  int MaxCharge = 0;
  bool SpeedUp = false;  // It gains from the speed-up of long battles.
  float AccelerateBonus = 1;
};

struct EffectProgress {
  int StartTime = 0;
  int Progress = 0;  // Means what the effect's script says.
  int LastTriggerTime = 0;
};

struct Movement {
  float Speed = 0;  // Below 0 to the left.
  float Destination = 0;
};

struct Projectile {
  float TargetPos = 0;
  float Previous = 0;  // Where it was at the previous step.
  int Source = -1;
  float SourcePos = 0;
  bool Penetrating = false;
};

struct Stunned {
  int Start = 0;
  int End = 0;
};

// How fast time passes for an entity: statuses add to it and take from it.
struct Times {
  float Movement = 1;
  float Attack = 1;
};

struct StatusInfo {
  int Duration = 0;   // When it ends. 0 while only an aura holds it.
  bool Aura = false;  // An aura holds it.
  float Power = 0;
};

struct KnockbackInfo {
  int StartTime = 0;
  float Distance = 0;
  float RemainingDistance = 0;
};

struct AuraInfo {
  AuraTypes AuraType = AuraTypes::None;
  float Range = 0;
  float Power = 0;
  UnitStatuses Status = UnitStatuses::None;  // What a StatusAura holds on the units in it.
};

// What a unit remembers for one of its perks between steps.
struct PersistentSkillSpace {
  enum class Phases { Undecided, Waiting, Triggering };
  Phases Phase = Phases::Undecided;
  int NextTime = 0;  // When the scheduled step is due.
  int Counter = 0;
  float FloatVal = 0;
  int IntVal = 0;
};

struct Skill {
  std::shared_ptr<UnitStats> Product;             // Of a builder: the unit that it puts up.
  std::vector<PersistentSkillSpace> SkillSpaces;  // One for each perk.
};

}  // namespace Components

}  // namespace App::Battle
