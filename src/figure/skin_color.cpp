/*
 * Picks an entry from the colour list by name and copies its colour to the body parts. Created
 * only selects the first entry: the sprites keep their own colours until Refresh runs.
 */
#include "figure/skin_color.h"

#include <algorithm>

namespace App::Vis {

void SkinColor::Created() {
  if (Colors && !Colors->Colors.empty()) CurrentColor = Colors->Colors.front();
}

void SkinColor::SetSkinColor(std::string_view id) {
  if (!Colors || Colors->Colors.empty()) return;
  auto found = std::ranges::find(Colors->Colors, id, &SkinColorsDef::SkinColors::Name);
  CurrentColor = found == Colors->Colors.end() ? Colors->Colors.front() : *found;
  Refresh();
}

void SkinColor::Refresh() {
  for (const Ref<Engine::SpriteRenderer>& part : BodyParts) {
    if (part) part->Color = CurrentColor.Color;
  }
}

}  // namespace App::Vis
