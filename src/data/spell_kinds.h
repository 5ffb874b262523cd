#pragma once

#include <string_view>

namespace App::Db {

// What a spell is for, and what the screens tell of it. A new one can do without: then it's for foes, its page shows no
// rows, and whatever grows with a level is told.
struct SpellKind {
  enum Row : unsigned { Attack = 1, Heal = 2, Duration = 4, Area = 8, Cooldown = 16, All = 31 };
  enum class TargetType { Enemies, Allies, Self };

  std::string_view Type;                        // As SpellDefinition has it: "Healing".
  std::string_view Name;                        // The key of its short name, for quests.
  bool IsFriendly = false;                      // One casts it on one's own people.
  TargetType UnitTarget = TargetType::Enemies;  // A unit that does so by itself.
  unsigned Page = 0;                            // The rows on its own page,
  unsigned Details = All;                       // beside its picture,
  unsigned LevelUpRows = All;                   // and after a new level, as far as they have grown.
  bool HasOnePortrait = false;                  // For all stars.

  static const SpellKind& OfType(std::string_view type);
  static const SpellKind& OfCard(std::string_view id);  // "Healing1"
};

}  // namespace App::Db
