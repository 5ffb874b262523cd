/*
 * Looks up whom a type of spell is cast on and which of its values are shown, in a fixed table. A
 * card id is first reduced to its type, and then both lookups use the same search. The results
 * refer to static constants, so callers can keep them for as long as the program runs.
 */
#include "data/spell_kinds.h"

#include <algorithm>
#include <iterator>

namespace App::Db {

const SpellKind& SpellKind::OfType(std::string_view type) {
  using enum TargetType;
  // Members that an entry leaves out keep the defaults from the header, which aren't all zero.
  // MonkeyAcid sets neither Details nor LevelUpRows, so both show all values for it.
  static constexpr SpellKind kinds[] = {
      {.Type = "Lightning",
       .Name = "STR_SPELLS_NAME_LIGHTNING1",
       .Page = Attack | Area | Cooldown,
       .Details = Attack,
       .LevelUpRows = Attack,
       .HasOnePortrait = true},
      {.Type = "FirePillar",
       .Name = "STR_SPELLS_NAME_FIREPILLAR1",
       .Page = Attack | Area | Cooldown,
       .Details = Attack,
       .LevelUpRows = Attack,
       .HasOnePortrait = true},
      {.Type = "Healing",
       .Name = "STR_SPELLS_NAME_HEALING1",
       .IsFriendly = true,
       .UnitTarget = Allies,
       .Page = Heal | Area | Cooldown,
       .Details = Heal | Area,
       .LevelUpRows = Heal | Area,
       .HasOnePortrait = true},
      {.Type = "Battlerage",
       .Name = "STR_SPELLS_NAME_BATTLERAGE1",
       .IsFriendly = true,
       .UnitTarget = Self,
       .Page = Duration | Area | Cooldown,
       .Details = Duration | Area,
       .LevelUpRows = Duration | Area,
       .HasOnePortrait = true},
      {.Type = "Slow",
       .Name = "STR_SPELLS_NAME_SLOW1",
       .Page = Duration | Area | Cooldown,
       .Details = Duration | Area,
       .LevelUpRows = Duration | Area,
       .HasOnePortrait = true},
      {.Type = "Freeze",
       .Name = "STR_SPELLS_NAME_FREEZE1",
       .Page = Duration | Area | Cooldown,
       .Details = Duration,
       .LevelUpRows = Duration,
       .HasOnePortrait = true},
      {.Type = "Hurricane",
       .Name = "STR_SPELLS_NAME_HURRICANE1",
       .Page = Area | Cooldown,
       .Details = 0,
       .LevelUpRows = Cooldown,
       .HasOnePortrait = true},
      {.Type = "MonkeyAcid", .Name = "STR_SPELLS_NAME_MONKEYACID1", .Page = Attack | Duration | Area | Cooldown},
      {.Type = "Invulnerability", .IsFriendly = true},
  };
  static constexpr SpellKind other;
  auto known = std::ranges::find(kinds, type, &SpellKind::Type);
  // A type that isn't in the table is no error: the caller gets an entry with nothing but
  // defaults.
  return known == std::end(kinds) ? other : *known;
}

// A spell card's id is the type of the spell, followed by "1".
const SpellKind& SpellKind::OfCard(std::string_view id) {
  // "Healing1" is looked up as "Healing". An id with another ending, such as "Healing2", becomes
  // an empty type, which no entry has, so it gets the defaults.
  return OfType(id.ends_with('1') ? id.substr(0, id.size() - 1) : std::string_view());
}

}  // namespace App::Db
