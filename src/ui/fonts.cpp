#include "ui/fonts.h"

#include <algorithm>

#include "engine/core/world.h"

namespace Lib::Ui {

std::string LanguageFontOverrider::FontFor(std::string_view language, std::string_view font) {
  auto overrider = Engine::World::Current().Assets.Load<LanguageFontOverrider>("Fonts/LanguageFontOverrider");
  if (!overrider) return std::string(font);
  const Fonts* fonts = overrider->Languages.Find(language);
  const std::string* replacement = fonts ? fonts->Find(font) : nullptr;
  return replacement ? *replacement : std::string(font);
}

std::optional<FontSettings::Settings> FontSettings::GetFontSettings(std::string_view name) {
  auto settings = Engine::World::Current().Assets.Load<FontSettings>("Fonts/FontSettings");
  if (!settings) return std::nullopt;
  auto found = std::ranges::find(settings->List, name, &Settings::Name);
  return found == settings->List.end() ? std::nullopt : std::optional(*found);
}

}  // namespace Lib::Ui
