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

constexpr size_t RarityIndex(std::string_view rarity) {  // Unknown rarities count as common.
  for (size_t i = 1; i < std::size(Rarities); i++) {
    if (Rarities[i] == rarity) return i;
  }
  return 0;
}

// A card's perk, and the number of stars that unlocks it.
struct UnitPerk {
  std::string Perk;
  int Star = 0;
  FIELDS(Perk, Star)
};

// A card: a hero, a building or a spell. Times are in seconds.
struct UnitDefinition {
  std::string Id;
  std::string PrototypeId;  // Not in FIELDS: always the same as Id.
  std::string Name;
  std::string Description;
  std::string Faction;
  std::string Rarity;    // "Common", "Rare", "Epic", "Legendary" or "Ultimate".
  std::string UnitType;  // Also the last entry of Keywords.
  std::string UnitSize;
  uint8_t Stars = 0;
  int EnergyCost = 0;
  float Cooldown = 0;
  float PowerScore = 0;  // The higher it is, the less often the scripted AI plays the card.
  int UsageLimit = 0;    // How many times the card can be played in a battle with the LimitedUsage rule.

  float AttackCoef = 0;
  float HealthCoef = 0;
  float MovementSpeed = 0;
  float Range = 0;
  bool Ranged = false;
  float ProjectileSpeed = 0;
  bool Splash = false;  // Not in FIELDS: set by WorldDocument.
  float SplashRange = 0;
  float BuilderRange = 0;     // For buildings that a builder creates on the lane: the builder's range. Otherwise 0.
  float StunDuration = 1.5f;  // Not in FIELDS: the same for all units.

  float AttackSpeedCoef = 0;  // The time from one attack to the next.
  float AttackSpeed = 0;      // The time from the start of an attack to its hit. Not in FIELDS: set by WorldDocument.
  float AttackCooldown = 0;   // The time from the hit to the next attack. Not in FIELDS: set by WorldDocument.
  float AttackDuration = 0;   // How long the unit is busy after a hit. Not in FIELDS: set by WorldDocument.

  std::string Speciality;  // The id of the spell that the card or unit casts.
  // In the order they are unlocked. Not in FIELDS: set by WorldDocument.
  std::vector<UnitPerk> Perks;
  std::vector<std::string> Keywords;  // Not in FIELDS: set by WorldDocument.

  bool InTheGame = false;
  bool ComingSoon = false;
  std::string UnlockedInGame;  // The mission that unlocks the card.
  std::string UnlockedInShop;  // Not used: the shop offers the cards that chests can contain.
  // The first league in which the card is available, 1-based. The server compares it with the player's map league. In
  // the list of arena leagues, the card is shown in the arena league with the same number.
  int UnlockedInLeague = 0;

  std::string FirstKillDrop;
  float XPModifier = 0;
  float EnergyLevelIncrease = 0;

  // The members that the world document contains. WorldDocument computes most of the others.
  FIELDS(Required(Id), Name, Description, Faction, Rarity, Named("Type", UnitType), Named("Size", UnitSize), Stars,
         EnergyCost, Cooldown, PowerScore, UsageLimit, Named("Damage", AttackCoef), Named("Health", HealthCoef),
         MovementSpeed, Range, Named("IsRanged", Ranged), ProjectileSpeed, SplashRange, BuilderRange,
         Named("AttackSpeed", AttackSpeedCoef), Speciality, InTheGame, Named("Soon", ComingSoon), UnlockedInGame,
         UnlockedInShop, UnlockedInLeague, FirstKillDrop, XPModifier, EnergyLevelIncrease)
};

// How a perk is displayed, and which other perk it replaces.
struct PerkDefinition {
  std::string Id;
  std::string Name;
  std::string Icon;
  std::string Description;
  std::string ReplacesPerk;  // The id of a perk that has no effect on units with this perk.
  bool ShowInGUI = false;
  FIELDS(Id, Name, Icon, Description, ReplacesPerk, ShowInGUI)
};

// What a spell does. Spells are cast by cards, and by units as their speciality. For each level above the first,
// TimeCoef is added to Time, CooldownCoef to Cooldown and AreaCoef to Area.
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

// Card values at each level, by rarity. The first entry in each list is for level 1.
struct UnitStatsProgression {
  struct Progression {
    std::vector<int> Copies;  // The copies needed for the next level.
    std::vector<int> SC;      // The price of the next level, in coins.
    std::vector<int> Damage;
    std::vector<int> HP;
    std::vector<int> Evo;     // The number of stars.
    std::vector<int> XpGain;  // The experience that the player gains from the level-up.
  };
  Lib::DbDictionary<std::string, Progression> Progressions;
};

struct UserLevelDefinition {
  int XPNeeded = 0;  // The experience needed for the next level.
  int SC = 0;
  int HC = 0;
  int Health = 0;  // The summoner's health. Not in FIELDS: set by WorldDocument.
  int Attack = 0;
  FIELDS(XPNeeded, SC, HC, Attack)
};

// The text that describes speeds above Min, up to and including Max.
struct SpeedTextLabel {
  int Min = 0;
  int Max = 0;
  std::string Text;
  FIELDS(Min, Max, Text)
};

// A sequence in which AI opponents prefer to play their cards, with one keyword for each card.
struct KeywordSequence {
  float Priority = 0;
  std::vector<std::string> Keywords;
  bool WaitForFull = false;  // Only started with full energy, except at the beginning of a battle.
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

// The settings for a mode in which a team's cards are shuffled, and only those in the hand can be played.
struct RandomDecks {
  bool Enabled = false;
  float FastCooldown = 0;
  int OverrideLevelLength = 0;  // Replaces Mission::Length. 0 for the default length.
  FIELDS(Enabled, FastCooldown, OverrideLevelLength)
};

// The energy of the AI opponents in a league.
struct LeagueEnergyCoefs {
  float RechargeCoef = 0;  // Not used: Globals::EnergyRechargeSpeedMs applies to all leagues.
  int InitialEnergy = 0;
  FIELDS(RechargeCoef, InitialEnergy)
};

}  // namespace App::Db
