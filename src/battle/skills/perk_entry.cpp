/*
 * Reads the text fields of a perk entry that stand for enumerators, sides or filters. Event and
 * Status share one parser that throws a JsonError for an unknown value, whereas an unknown filter
 * name throws UnsupportedPerk, which makes SkillFactory skip just that entry.
 */
#include "battle/skills/perk_entry.h"

#include <algorithm>
#include <charconv>

namespace App::Battle::Skills {
namespace {

// Accepts the exact name of an enumerator or its number.
template <class Enum>
Enum ParseEnumField(const std::string& text, std::string_view field) {
  // A name's position in this list is cast to the enumerator, so the values have to count up from
  // 0 without gaps.
  std::span<const std::string_view> names = EnumNames(Enum());
  auto name = std::ranges::find(names, text);
  if (name != names.end()) return static_cast<Enum>(name - names.begin());

  size_t number = 0;
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  // The number has to fill the whole text: "3" passes, but "3x" stops early, and "-1" or an empty
  // text fails to parse.
  bool isNumber = error == std::errc() && end == text.data() + text.size();
  if (isNumber && number < names.size()) return static_cast<Enum>(number);

  JsonError unknownValue("unknown value \"" + text + "\"");
  unknownValue.PrependPath(field);
  throw unknownValue;
}

// Returns the percentage in a filter as a factor, for example 0.5 for "NoEnemyInRange 50%".
float RangeCoefficient(std::string_view filter) {
  size_t firstDigit = filter.find_first_of("0123456789");
  // Without a digit, the empty view makes from_chars fail, which leads to the exception below.
  std::string_view digits = firstDigit == filter.npos ? "" : filter.substr(firstDigit);
  int percent = 0;
  std::errc error = std::from_chars(digits.data(), digits.data() + digits.size(), percent).ec;
  if (error != std::errc()) throw JsonError("expected a percentage in the filter \"" + std::string(filter) + "\"");
  return float(percent) / 100;
}

}  // namespace

SkillEvents PerkEntry::Event() const { return ParseEnumField<SkillEvents>(Text("Event"), "Event"); }

UnitStatuses PerkEntry::Status(std::string_view field) const {
  return ParseEnumField<UnitStatuses>(Text(field), field);
}

RelativeSides PerkEntry::Side() const {
  std::string side = Text("Side");
  // Unlike in ParseEnumField, any other text is accepted and means Opposite.
  return side == "Same" || side == "0" ? RelativeSides::Same : RelativeSides::Opposite;
}

Filter PerkEntry::Filter() const {
  std::string name = Text("Filter");
  // Callers have to handle null. TimedRangedTrigger, for example, replaces it with unitOnly.
  if (name.empty()) return nullptr;
  if (name.starts_with("NoEnemyInRange") && name.find('%') != name.npos) {
    return std::make_shared<FilterNoEnemyInRange>(RangeCoefficient(name));
  }
  if (name == "NoEnemyInRange") return std::make_shared<FilterNoEnemyInRange>(1.0F);
  if (name == "UnitHealth") return std::make_shared<FilterUnitHealth>(Float("HealthLevel"));
  if (name == "MobileUnit") return mobile;
  if (name == "RangedUnit") return rangedUnit;
  if (name == "Unit") return unitOnly;
  if (name == "Aggressive") return aggressive;
  if (name == "Wounded") return wounded;
  if (name == "ProjectileBlocker") return projectileBlocker;
  throw UnsupportedPerk("filter : " + name);
}

}  // namespace App::Battle::Skills
