#include "ui/fonts.h"

#include <algorithm>

#include "engine/core/world.h"

namespace Lib::Ui {

std::string LanguageFontOverrider::FontFor(std::string_view language, std::string_view font) {
  auto all = Engine::World::Current().Assets.Load<LanguageFontOverrider>("Fonts/LanguageFontOverrider");
  if (!all) return std::string(font);
  const Fonts* fonts = all->Languages.Find(language);
  const std::string* other = fonts ? fonts->Find(font) : nullptr;
  return other ? *other : std::string(font);
}

std::optional<FontSettings::Settings> FontSettings::GetFontSettings(std::string_view name) {
  auto all = Engine::World::Current().Assets.Load<FontSettings>("Fonts/FontSettings");
  if (!all) return std::nullopt;
  auto found = std::ranges::find(all->List, name, &Settings::Name);
  return found == all->List.end() ? std::nullopt : std::optional(*found);
}

}  // namespace Lib::Ui
