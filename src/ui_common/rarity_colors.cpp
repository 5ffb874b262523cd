#include "ui_common/rarity_colors.h"

#include "base/text.h"
#include "engine/canvas/image.h"
#include "engine/core/object.h"

namespace App::Ui {

// Returns the rarity as it is spelled in styles, such as "epic", or an empty string if there is no such rarity.
static std::string_view RarityStyle(std::string_view rarity) {
  for (std::string_view style : {"common", "rare", "epic", "legendary", "ultimate"}) {
    bool isEqual = style.size() == rarity.size() && Extensions::Contains(rarity, style, /*ignoreCase*/ true);
    if (isEqual) return style;
  }
  return "";
}

void RarityColors::Show(const std::string& newRarity) {
  rarity = newRarity;
  std::string_view newRarityStyle = RarityStyle(rarity);
  if (newRarityStyle.empty()) newRarityStyle = "common";
  for (const Ref<Engine::Image>& image : Owner()->FindAllInChildren<Engine::Image>(Engine::Include::Inactive)) {
    const std::string& style = image->Style();  // Such as "tray epic".
    size_t space = style.find(' ');
    if (space == style.npos) continue;
    std::string shape = style.substr(0, space), colors = style.substr(space + 1);
    bool showsRarity = !RarityStyle(colors).empty();
    if (showsRarity) image->SetStyle(shape.append(" ").append(newRarityStyle));
  }
}

}  // namespace App::Ui
