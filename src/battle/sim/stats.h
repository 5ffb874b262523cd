#pragma once

#include <algorithm>
#include <memory>
#include <string>
#include <vector>

#include "base/dictionary.h"
#include "battle/sim/components/records.h"
#include "battle/sim/skill_table.h"

namespace App::Battle {

enum class UnitTypes { Fighter, Ranger, Tank, Wildcard, Spell };
ENUM_NAMES(UnitTypes, Fighter, Ranger, Tank, Wildcard, Spell)

struct EffectExtras {
  virtual ~EffectExtras() = default;
};

// The stats of a spell, a unit's skill, the placement of a unit at a chosen position, or another effect such as the
// meteor storm. Times are in milliseconds.
struct EffectStats {
  static constexpr const char* SUMMON_UNIT = "SummonUnit";

  std::string Name;
  std::string Id;
  std::string Type;  // The name of the effect's script.
  bool Friendly = false;
  int VisualLevel = 0;
  int Cost = 0;
  int Power = 0;  // Damage or healing.
  int ChargeUpTime = 0;
  int Duration = 0;
  int Delay = 0;
  int Count = 0;  // Unused. UnitStats::Count limits the uses of a card.
  int Frequency = 0;
  int Cooldown = 0;
  float Range = 0;
  bool LogicOnly = false;   // The view isn't notified when the effect starts or ends.
  bool Positional = false;  // Takes effect at a position on the lane, not on a target.
  bool Autoaim = false;     // Chooses its target automatically.
  // Only for placements: the unit to create. Weak, because the unit's stats own this record.
  std::weak_ptr<UnitStats> PlacedUnit;
  std::shared_ptr<EffectExtras> Extras;  // Additional parameters for the script.
};

// Everything that a battle needs to know about one kind of unit. Each battle creates its own instance, which is shared
// by the card, all units that it creates and their projectiles. Speeds are in lane units per millisecond, times in
// milliseconds.
struct UnitStats {
  // Builders walk towards the enemy, create another unit and flee.
  bool IsBuilder() const { return std::string_view(Id) == "Builder"; }
  bool HasPerk(std::string_view perk) const { return std::ranges::find(Perks, perk) != Perks.end(); }

  std::string Name;
  std::string Id;          // The ID of the prototype, as used by visuals, perks and AIs.
  std::string OriginalId;  // The ID of the card in the game database.
  int Level = 0;
  int Stars = 0;
  int Attack = 0;
  float Range = 0;
  float Speed = 0;
  int AttackCooldown = 0;   // Time from a hit until the next attack may start.
  int AttackTiming = 0;     // Time from the start of an attack until its hit.
  int AttackTimingEnd = 0;  // How long the unit is busy after a hit.
  int Cost = 0;
  int SummonCooldown = 0;
  int AICooldown = 0;
  int StunDuration = 0;
  int Health = 0;
  UnitTypes UnitType = UnitTypes::Fighter;
  bool Ranged = false;
  float ProjectileSpeed = 0;
  bool Splash = false;
  float SplashRange = 0;
  bool HPBar = false;
  bool Targettable = false;
  float AIWeightModifier = 0;
  float AIHint = 0;
  bool EffectOnly = false;                                  // True for spells and skill buttons.
  std::shared_ptr<Battle::EffectStats> EffectStats;         // The spell, or the placement of a Placeable unit.
  std::vector<std::shared_ptr<UnitStats>> SummonableUnits;  // The units that its perks can create.
  std::vector<std::shared_ptr<Battle::EffectStats>> CastableEffects;
  std::shared_ptr<Battle::EffectStats> ManualEffect;  // The skill triggered by the unit's button.
  std::vector<std::string> Perks;
  Skills::SkillTable Skills;  // What the perks do.
  int TraitMask = 0;
  float TimeCoefAttack = 0;
  float TimeCoefMovement = 0;
  int Count = 0;  // Remaining uses of the card, if LimitedAmountsEnabled is set. Negative if unlimited.
  AuraTypes Aura = AuraTypes::None;
  float BuilderRange = 0;  // If positive, a builder creates the unit as soon as an opponent is this close.
  bool Structure = false;
  bool Placeable = false;
  bool CanLeaveBattlefield = false;
  float ProgressionRatio = 0;
  int KeywordMask = 0;
  bool Spawn = false;  // Set by the "#Spawn" perk. The unit can't be resurrected.
  bool Featherweight = false;
  bool Fragile = false;
  bool ProjectilePenetrating = false;
  bool ProjectileLooping = false;
  bool ProjectileBlocker = false;
};

struct CharacterStats {
  static constexpr int MaxPvpTier = 6;

  std::string Name;
  std::string Id;  // The ID of the body.
  int Health = 0;
  int MaxEnergy = 0;
  float EnergyRechargeSpeed = 0;  // Per millisecond.
  int InitialEnergy = 0;
  int PvpTier = 0;  // The power of an opponent's team, from 0 to MaxPvpTier. Always 0 for the user.
  bool Untouchable = false;
  Lib::DbDictionary<std::string, std::string> SpriteOptions;
  std::shared_ptr<UnitStats> AttackStats;  // Null if the summoner doesn't attack.
  int Crowns = 0;                          // Earned so far.
};

}  // namespace App::Battle
