#pragma once

#include <algorithm>
#include <optional>

#include "base/fields.h"

namespace App::Net {

template <class Enum>
std::optional<Enum> FindExactName(std::string_view name) {
  auto names = EnumNames(Enum());
  auto found = std::ranges::find(names, name);
  return found == names.end() ? std::nullopt : std::optional(static_cast<Enum>(found - names.begin()));
}

// Serialises an enum as its name. Any other string is an error, even if it only differs in case.
template <class Enum>
class ExactName : public ValueTypeBase<Enum> {
  void Read(void* value, JsonView json, const ReadOptions&) const override {
    auto found = FindExactName<Enum>(json.IsText() ? json.RawText() : "");
    if (!found) throw JsonError("expected a known name, found " + json.Write());
    this->As(value) = *found;
  }
  Json Write(const void* value, const WriteOptions&) const override { return NameOf(this->As(value)); }
};

}  // namespace App::Net
