#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/dictionary.h"
#include "engine/core/assets.h"

namespace Lib::Ui {

// Which letters stand in for others in a language that those don't have: content/Fonts/LanguageFontOverrider.json.
class LanguageFontOverrider final : public Engine::Asset {
public:
  using Fonts = Lib::DbDictionary<std::string, std::string>;  // From the usual one to the other.
  Lib::DbDictionary<std::string, Fonts> Languages;
  FIELDS(Languages)

  static std::string FontFor(std::string_view language, std::string_view font);  // Mostly the same one.
};

// How far apart the lines of texts stand, by a name: content/Fonts/FontSettings.json.
class FontSettings final : public Engine::Asset {
public:
  struct Settings {
    std::string Name;
    float LineSpacing = 1;
    FIELDS(Name, LineSpacing)
  };
  std::vector<Settings> List;
  FIELDS(List)

  static std::optional<Settings> GetFontSettings(std::string_view name);
};

}  // namespace Lib::Ui
