#pragma once

#include <string_view>

namespace App::Db {

// Defines who a type of spell is cast on, and which of its values are shown on each screen. Types that aren't in the
// table in spell_kinds.cpp use the defaults below: the spell is cast on enemies, its page shows no values, and the
// level-up window shows all of them.
struct SpellKind {
  enum Row : unsigned { Attack = 1, Heal = 2, Duration = 4, Area = 8, Cooldown = 16, All = 31 };
  enum class TargetType { Enemies, Allies, Self };

  std::string_view Type;                        // The type in SpellDefinition, such as "Healing".
  std::string_view Name;                        // The text key of the short name, as shown in quests.
  bool IsFriendly = false;                      // True if it is cast on allies.
  TargetType UnitTarget = TargetType::Enemies;  // The target if a unit casts the spell as a perk.
  unsigned Page = 0;                            // The values on the card's own page.
  unsigned Details = All;                       // The values next to the card's image.
  unsigned LevelUpRows = All;                   // The values in the level-up window.
  bool HasOnePortrait = false;                  // True if the portrait doesn't depend on the card's stars.

  static const SpellKind& OfType(std::string_view type);
  static const SpellKind& OfCard(std::string_view id);  // Takes a card id, such as "Healing1".
};

}  // namespace App::Db
