/*
 * Moves the listed parts of a card to their configured depths, and back again.
 */
#include "rewards/card_z_coord_modifier.h"

#include "engine/core/object.h"

namespace App::Ui {

static void SetDepth(const Engine::Object& card, const std::vector<std::string>& paths, float z) {
  for (const std::string& path : paths) {
    Ref<Engine::Object> part = card.FindPath(path);
    if (!part) part = card.Find(path);  // `path` may just be the name of a part.
    if (part) part->SetLocalZ(z);
  }
}

void CardZCoordModifier::Apply(const Engine::Object& card) const {
  for (const Offset& offset : Offsets) SetDepth(card, offset.Paths, offset.Z);
}

// Sets the depth to 0 instead of restoring an earlier value, so the parts have to lie at 0 in a
// normal card.
void CardZCoordModifier::UnApply(const Engine::Object& card) const {
  for (const Offset& offset : Offsets) SetDepth(card, offset.Paths, 0);
}

}  // namespace App::Ui
