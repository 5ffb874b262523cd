/*
 * Sorts the settings into numbers and texts, depending on whether they parse as a number, and then
 * fills the members of Globals from these two maps. The getters read the same maps, so a key is
 * found either as a number or as a text.
 */
#include "data/globals.h"

#include "base/numbers.h"

namespace App::Db {

namespace {

// Sets each member of Globals to the setting with its key, if there is one.
struct SettingsReader {
  const Globals& settings;

  void operator()(std::string_view key, int& member) { member = settings.GetInt(key, member); }
  void operator()(std::string_view key, float& member) { member = settings.GetFloat(key, member); }
  // Only a number that truncates to 1 means true. Without a setting, the member's default stays.
  void operator()(std::string_view key, bool& member) { member = settings.GetInt(key, member) == 1; }
  void operator()(std::string_view key, std::string& member) { member = settings.GetStr(key, member); }
  void operator()(std::string_view key, Requirement& member) { member = settings.CreateRequirement(key); }
  template <class T>
  void operator()(std::string_view, NamedField<T> named) {
    (*this)(named.name, named.member);
  }
};

}  // namespace

Globals::Globals(const Lib::DbDictionary<std::string, std::string>& settings) {
  for (const auto& [key, text] : settings) {
    if (auto number = ParseFloat(text)) numValues.Set(key, *number);
    else strValues.Set(key, text);
  }
  // This has to come after the loop, because the reader gets its values from the maps filled
  // there.
  VisitFields(SettingsReader{*this});
}

int Globals::Required(std::string_view key) const {
  if (const float* number = numValues.Find(key)) return Truncate(*number);
  throw Error("The setting \"" + std::string(key) + "\" is missing in the game database: expected a number.");
}

int Globals::GetMaxUnitLevel(std::string_view rarity) const {
  return GetInt("MinionMaxLevel" + std::string(rarity), 25);
}

int Globals::GetInt(std::string_view key, int fallback) const {
  const float* number = numValues.Find(key);
  return number ? Truncate(*number) : fallback;
}

float Globals::GetFloat(std::string_view key, float fallback) const {
  const float* number = numValues.Find(key);
  return number ? *number : fallback;
}

std::string Globals::GetStr(std::string_view key, std::string_view fallback) const {
  const std::string* text = strValues.Find(key);
  return text ? *text : std::string(fallback);
}

// A text is taken as the id of a mission to finish, and a number as the level to reach. A missing
// key gives level 0.
Requirement Globals::CreateRequirement(std::string_view key) const {
  if (const std::string* mission = strValues.Find(key)) return {.Missions = {*mission}};
  return {.Level = GetInt(key, 0)};
}

}  // namespace App::Db
