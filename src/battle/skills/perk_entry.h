#pragma once

#include <memory>
#include <string>

#include "base/json.h"
#include "battle/sim/arithmetic.h"
#include "battle/skills/conditions.h"

namespace App::Battle::Skills {

// Thrown if a perk entry requires something that this version doesn't support. Only that entry is skipped. Entries with
// an unknown trait (UnknownTrait) are skipped, too. Other errors, such as a missing field, prevent the battle from
// starting.
class UnsupportedPerk : public Error {
public:
  using Error::Error;
};

// A perk entry from the game database. Functions without a default value throw if the field is missing.
class PerkEntry {
public:
  explicit PerkEntry(JsonView json) : json(json) {}

  float Float(std::string_view field) const { return ReadField(field, &JsonView::Float); }
  float Float(std::string_view field, float defaultValue) const { return Has(field) ? Float(field) : defaultValue; }
  int Int(std::string_view field) const { return ReadField(field, &JsonView::Int); }
  int Int(std::string_view field, int defaultValue) const { return Has(field) ? Int(field) : defaultValue; }
  bool Flag(std::string_view field) const { return ReadField(field, &JsonView::Bool); }
  bool Flag(std::string_view field, bool defaultValue) const { return Has(field) ? Flag(field) : defaultValue; }
  int Milliseconds(std::string_view field) const { return ToMilliseconds(Float(field)); }  // The field is in seconds.
  std::string Text(std::string_view field, std::string_view defaultValue = "") const {
    return Has(field) ? ReadField(field, &JsonView::Text) : std::string(defaultValue);
  }
  SkillEvents Event() const;
  UnitStatuses Status(std::string_view field = "Status") const;
  RelativeSides Side() const;  // Opposite by default.
  RelativeSides SideFromFriendly() const { return Flag("Friendly") ? RelativeSides::Same : RelativeSides::Opposite; }
  Skills::Filter Filter() const;  // Null by default.
  bool Has(std::string_view field) const { return !json[field].IsNull(); }

private:
  template <class Value>
  Value ReadField(std::string_view field, Value (JsonView::*convertValue)() const) const {
    try {
      return (json[field].*convertValue)();
    } catch (JsonError& error) {
      error.PrependPath(field);
      throw;
    }
  }

  JsonView json;
};

}  // namespace App::Battle::Skills
