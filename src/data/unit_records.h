#pragma once

#include <iterator>
#include <string>
#include <string_view>
#include <vector>

#include "base/fields.h"

namespace App::Db {

inline constexpr std::string_view Rarities[] = {"Common", "Rare", "Epic", "Legendary", "Ultimate"};

inline constexpr std::string_view Factions[] = {"Villagers", "Horde",   "Dwarves", "Elves",
                                                "Robots",    "Pirates", "Misc",    "Dragons"};

constexpr size_t RarityIndex(std::string_view rarity) {  // Whatever is no rarity is common.
  for (size_t i = 1; i < std::size(Rarities); i++) {
    if (Rarities[i] == rarity) return i;
  }
  return 0;
}

// A perk of a card, and from how many stars on the card has it.
struct UnitPerk {
  std::string Perk;
  int Star = 0;
  FIELDS(Perk, Star)
};

// One card: a hero, a building or a spell. Times are in seconds.
struct UnitDefinition {
  std::string Id;
  std::string PrototypeId;  // The unit that this card is made from: itself.
  std::string Name;
  std::string Description;
  std::string Faction;
  std::string Rarity;    // "Common", "Rare", "Epic", "Legendary" or "Ultimate".
  std::string UnitType;  // Also its last keyword.
  std::string UnitSize;
  uint8_t Stars = 0;
  int EnergyCost = 0;
  float Cooldown = 0;
  float PowerScore = 0;  // A thousand of it is also the card's cooldown in the hands of the enemy's mind, in ms.
  int UsageLimit = 0;    // How often it may be played in a battle with limited usage.

  float AttackCoef = 0;
  float HealthCoef = 0;
  float MovementSpeed = 0;
  float Range = 0;
  bool Ranged = false;
  float ProjectileSpeed = 0;
  bool Splash = false;
  float SplashRange = 0;
  float BuilderRange = 0;  // Above 0 for units that build.
  float StunDuration = 1.5f;

  float AttackSpeedCoef = 0;  // From one attack to the next.
  float AttackSpeed = 0;      // From the start of an attack to its hit.
  float AttackCooldown = 0;   // From the hit to the next attack.
  float AttackDuration = 0;   // To the end of the attack's movement.

  std::string Speciality;       // The spell that it casts.
  std::vector<UnitPerk> Perks;  // In the order in which they unlock.
  std::vector<std::string> Keywords;

  bool InTheGame = false;
  bool ComingSoon = false;
  std::string UnlockedInGame;  // The mission that unlocks the card.
  std::string UnlockedInShop;  // The mission from which the shop offers it.
  int UnlockedInLeague = 0;    // The league of the map from which it can be had, from 1.

  std::string FirstKillDrop;
  float XPModifier = 0;
  float EnergyLevelIncrease = 0;

  // As the world document has it; the conversion fills in the rest.
  FIELDS(Required(Id), Name, Description, Faction, Rarity, Named("Type", UnitType), Named("Size", UnitSize), Stars,
         EnergyCost, Cooldown, PowerScore, UsageLimit, Named("Damage", AttackCoef), Named("Health", HealthCoef),
         MovementSpeed, Range, Named("IsRanged", Ranged), ProjectileSpeed, SplashRange, BuilderRange,
         Named("AttackSpeed", AttackSpeedCoef), Speciality, InTheGame, Named("Soon", ComingSoon), UnlockedInGame,
         UnlockedInShop, UnlockedInLeague, FirstKillDrop, XPModifier, EnergyLevelIncrease)
};

// How a perk is shown.
struct PerkDefinition {
  std::string Id;
  std::string Name;
  std::string Icon;
  std::string Description;
  std::string ReplacesPerk;  // The one that a unit with this perk no longer has.
  bool ShowInGUI = false;
  FIELDS(Id, Name, Icon, Description, ReplacesPerk, ShowInGUI)
};

// What a spell card or a unit's speciality does. Each ...Coef is added per level above the first.
struct SpellDefinition {
  std::string Id;
  std::string Type;  // "Healing", "Lightning", "Slow", ...
  std::string Name;
  std::string Description;
  int VisualLevel = 0;
  float Value = 0;
  float Time = 0;
  float TimeCoef = 0;
  float Cooldown = 0;
  float CooldownCoef = 0;
  float Area = 0;
  float AreaCoef = 0;
  FIELDS(Id, Type, Name, Description, VisualLevel, Value, Time, TimeCoef, Cooldown, CooldownCoef, Area, AreaCoef)
};

struct FactionDefinition {
  std::string Id;
  std::string Name;
  std::string Description;
  FIELDS(Id, Name, Description)
};

// What a card's level means, by rarity. The lists start at level 1.
struct UnitStatsProgression {
  struct Progression {
    std::vector<int> Copies;  // Needed for the next level.
    std::vector<int> SC;      // The coins that the next level costs.
    std::vector<int> Damage;
    std::vector<int> HP;
    std::vector<int> Evo;     // Stars.
    std::vector<int> XpGain;  // What the player gains by levelling up.
  };
  Lib::DbDictionary<std::string, Progression> Progressions;
};

struct UserLevelDefinition {
  int XPNeeded = 0;  // To reach the next level.
  int SC = 0;
  int HC = 0;
  int Health = 0;  // Of the summoner.
  int Attack = 0;
  FIELDS(XPNeeded, SC, HC, Attack)
};

// The word for a value above Min and up to Max.
struct SpeedTextLabel {
  int Min = 0;
  int Max = 0;
  std::string Text;
  FIELDS(Min, Max, Text)
};

// Cards that the enemy's mind likes to play one after the other.
struct KeywordSequence {
  float Priority = 0;
  std::vector<std::string> Keywords;
  bool WaitForFull = false;  // Only with full energy.
  bool Opening = false;
  FIELDS(Priority, Keywords, WaitForFull, Opening)
};

struct KeywordPartyTemplate {
  int AvailableFromChapter = 0;
  int MinTeamPower = 0;
  int MaxTeamPower = 0;
  std::vector<std::string> Keywords;
  FIELDS(AvailableFromChapter, MinTeamPower, MaxTeamPower, Keywords)
};

// The mode in which everybody plays random decks.
struct RandomDecks {
  bool Enabled = false;
  float FastCooldown = 0;
  int OverrideLevelLength = 0;  // Of every battle; 0 is the usual length.
  FIELDS(Enabled, FastCooldown, OverrideLevelLength)
};

// How much energy the enemies of a league have.
struct LeagueEnergyCoefs {
  float RechargeCoef = 0;
  int InitialEnergy = 0;
  FIELDS(RechargeCoef, InitialEnergy)
};

}  // namespace App::Db
