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

// A spell, a unit's skill, or the placement of a unit at a chosen spot. Times are in milliseconds.
struct EffectStats {
  static constexpr const char* SUMMON_UNIT = "SummonUnit";

  std::string Name;
  std::string Id;
  std::string Type;  // Names the effect's script.
  bool Friendly = false;
  int VisualLevel = 0;
  int Cost = 0;
  int Power = 0;  // Damage or healing.
  int ChargeUpTime = 0;
  int Duration = 0;
  int Delay = 0;
  int Count = 0;  // How often it can be used; -1 is without end.
  int Frequency = 0;
  int Cooldown = 0;
  float Range = 0;
  bool LogicOnly = false;                // Nothing of it is shown.
  bool Positional = false;               // It is somewhere on the lane, not on somebody.
  bool Autoaim = false;                  // It finds its own target.
  std::weak_ptr<UnitStats> PlacedUnit;   // Of a placement: the unit whose card holds it.
  std::shared_ptr<EffectExtras> Extras;  // What else the script needs.
};

// All that a battle knows of one kind of unit. Its card, every unit made of the card and all that they fire share the
// record; it is made anew for every battle. Speeds are lane units per millisecond, times milliseconds.
struct UnitStats {
  bool IsBuilder() const { return std::string_view(Id) == "Builder"; }  // Walks out, puts up another unit and flees.
  bool HasPerk(std::string_view perk) const { return std::ranges::find(Perks, perk) != Perks.end(); }

  std::string Name;
  std::string Id;          // Its kind: names visuals, perks and skills.
  std::string OriginalId;  // The card's own id in the game database.
  int Level = 0;
  int Stars = 0;
  int Attack = 0;
  float Range = 0;
  float Speed = 0;
  int AttackCooldown = 0;   // From a hit until the next attack may start.
  int AttackTiming = 0;     // From the start of an attack to its hit.
  int AttackTimingEnd = 0;  // How long it is busy after the hit.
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
  bool EffectOnly = false;                                  // The card is a spell.
  std::shared_ptr<Battle::EffectStats> EffectStats;         // That spell, or the placement of a Placeable unit.
  std::vector<std::shared_ptr<UnitStats>> SummonableUnits;  // By its perks.
  std::vector<std::shared_ptr<Battle::EffectStats>> CastableEffects;
  std::shared_ptr<Battle::EffectStats> ManualEffect;  // Behind its skill button.
  std::vector<std::string> Perks;
  Skills::SkillTable Skills;  // What the perks do.
  int TraitMask = 0;
  float TimeCoefAttack = 0;
  float TimeCoefMovement = 0;
  int Count = 0;  // How often the card can be played; below 0 is without end.
  AuraTypes Aura = AuraTypes::None;
  float BuilderRange = 0;  // Above 0: a builder puts it up, this far out.
  bool Structure = false;
  bool Placeable = false;
  bool CanLeaveBattlefield = false;
  float ProgressionRatio = 0;
  int KeywordMask = 0;
  bool Spawn = false;  // Its soul doesn't come back.
  bool Featherweight = false;
  bool Fragile = false;
  bool ProjectilePenetrating = false;
  bool ProjectileLooping = false;
  bool ProjectileBlocker = false;
};

struct CharacterStats {
  std::string Name;
  std::string Id;  // Of the body.
  int Health = 0;
  int MaxEnergy = 0;
  float EnergyRechargeSpeed = 0;  // Per millisecond.
  int InitialEnergy = 0;
  int PvpTier = 0;
  bool Untouchable = false;
  Lib::DbDictionary<std::string, std::string> SpriteOptions;
  std::shared_ptr<UnitStats> AttackStats;  // None: the summoner doesn't attack.
  int Crowns = 0;                          // Earned so far.
};

}  // namespace App::Battle
