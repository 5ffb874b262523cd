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

// Returns the direction in which a side advances: +1 (right) for Player, otherwise -1 (left).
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

// The components of entities. Times are in milliseconds since the battle began. Speeds are in lane units per
// millisecond.
namespace Components {

struct Animation {
  AnimationStates ChangedState = AnimationStates::None;  // A new state that the visual hasn't received yet, or None.
  AnimationStates CurrentState = AnimationStates::None;  // The last state that was started.
};

// The energy of a summoner, or the charge of a card or skill.
struct Charging {
  float ChargeSpeedMs = 0;
  float CurrentCharge = 0;
  int MaxCharge = 0;
  bool SpeedUp = false;  // Charges faster in long battles.
  float AccelerateBonus = 1;
  float CurrentSpeedMs = 0;  // The last effective speed: ChargeSpeedMs with all bonuses.
};

struct EffectProgress {
  // Values of Progress before a meteor storm begins. After that, Progress is the number of meteors so far.
  enum MeteorStormPhases { Waiting = -2, Readying = -1 };

  int StartTime = 0;
  int Progress = 0;  // The meaning depends on the effect's script.
  int LastTriggerTime = 0;
};

struct Movement {
  float Speed = 0;  // Negative if it moves to the left.
  float Destination = 0;
};

struct Projectile {
  float TargetPos = 0;
  float Previous = 0;  // The position in the previous simulation step. Only updated if Penetrating is set.
  int Source = -1;
  float SourcePos = 0;
  bool Penetrating = false;
};

struct Stunned {
  int Start = 0;
  int End = 0;
};

// An entity's speed factors, which can be changed by statuses and perks.
struct Times {
  float Movement = 1;
  float Attack = 1;
};

struct StatusInfo {
  // Despite its name, the time at which the status ends. 0 if the status lasts until the entity leaves an aura.
  int Duration = 0;
  bool Aura = false;  // Whether the status is caused by an aura.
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
  UnitStatuses Status = UnitStatuses::None;  // The status that a StatusAura applies to the units inside it.
};

// The state of one of a unit's perks, preserved between simulation steps.
struct PersistentSkillSpace {
  enum class Phases { Undecided, Waiting, Triggering };
  Phases Phase = Phases::Undecided;
  int NextTime = 0;  // When the next phase is due.
  int Counter = 0;
  float FloatVal = 0;
  int IntVal = 0;
};

struct Skill {
  std::shared_ptr<UnitStats> Product;             // Only for builders: the unit to create.
  std::vector<PersistentSkillSpace> SkillSpaces;  // One for each perk.
};

}  // namespace Components

}  // namespace App::Battle
