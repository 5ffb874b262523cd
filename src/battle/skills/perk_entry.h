#pragma once

#include <memory>
#include <string>

#include "base/json.h"
#include "battle/sim/arithmetic.h"
#include "battle/skills/conditions.h"

namespace App::Battle::Skills {

// A perk asks for something that this battle doesn't know. Only the entry that does is left out; any other mistake in a
// perk ends the battle's set-up, for two players with half of a perk each would fight two different battles.
class UnsupportedPerk : public Error {
public:
  using Error::Error;
};

// One entry of a perk, as the database writes it. Without a value to fall back on, a missing field is an error.
class PerkEntry {
public:
  explicit PerkEntry(JsonView json) : json(json) {}

  float Float(std::string_view field) const { return Read(field, &JsonView::Float); }
  float Float(std::string_view field, float otherwise) const { return Has(field) ? Float(field) : otherwise; }
  int Int(std::string_view field) const { return Read(field, &JsonView::Int); }
  int Int(std::string_view field, int otherwise) const { return Has(field) ? Int(field) : otherwise; }
  bool Flag(std::string_view field) const { return Read(field, &JsonView::Bool); }
  bool Flag(std::string_view field, bool otherwise) const { return Has(field) ? Flag(field) : otherwise; }
  int Milliseconds(std::string_view field) const { return ToMilliseconds(Float(field)); }  // Written in seconds.
  std::string Text(std::string_view field, std::string_view otherwise = "") const {
    return Has(field) ? Read(field, &JsonView::Text) : std::string(otherwise);
  }
  SkillEvents Event() const;
  UnitStatuses Status(std::string_view field = "Status") const;
  RelativeSides Side() const;  // Opponents, unless it says otherwise.
  RelativeSides Friendly() const { return Flag("Friendly") ? RelativeSides::Same : RelativeSides::Opposite; }
  Skills::Filter Filter() const;
  bool Has(std::string_view field) const { return !json[field].IsNull(); }

private:
  template <class Value>
  Value Read(std::string_view field, Value (JsonView::*convert)() const) const {
    try {
      return (json[field].*convert)();
    } catch (JsonError& error) {
      error.PrependPath(field);
      throw;
    }
  }

  JsonView json;
};

}  // namespace App::Battle::Skills
