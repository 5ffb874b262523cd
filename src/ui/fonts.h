#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/dictionary.h"
#include "engine/core/assets.h"

namespace Lib::Ui {

// Replaces fonts that don't have the characters a language needs. Defined in content/Fonts/LanguageFontOverrider.json.
class LanguageFontOverrider final : public Engine::Asset {
public:
  using Fonts = Lib::DbDictionary<std::string, std::string>;  // Maps fonts to their replacements.
  Lib::DbDictionary<std::string, Fonts> Languages;
  FIELDS(Languages)

  // Returns `font` itself if it doesn't have to be replaced for this language.
  static std::string FontFor(std::string_view language, std::string_view font);
};

// Named line spacings for text. Defined in content/Fonts/FontSettings.json.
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
