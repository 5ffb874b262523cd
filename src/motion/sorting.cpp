/*
 * Applies sorting settings to an object through Utils, picks random lane depths, and restores
 * sprite orders in LateFrame from a list made on creation.
 */
#include "motion/sorting.h"

#include "engine/core/random.h"
#include "motion/visual_utils.h"

namespace Lib::Vis {

void SortingLayer::ApplySortingLayer(Engine::SortingLayer newLayer) {
  // Remember the layer, so that Apply can repeat it for children added later.
  layer = newLayer;
  Utils::SetSortingLayer(*Owner(), newLayer);
  Utils::SetLayer(*Owner(), NameOf(newLayer));
}

void SortingLayer::ApplySortingOrderOffset(int offset) { Utils::SetSortingOrderOffset(offset, *Owner()); }

float PathPositionOverrider::Get() const { return Engine::Random.Float(From, To); }

}  // namespace Lib::Vis

namespace App::Vis {

void SortingOrderKeeper::Created() {
  for (const Ref<Engine::SpriteRenderer>& sprite : Owner()->FindAllInChildren<Engine::SpriteRenderer>()) {
    orders.emplace_back(sprite, sprite->Order);
  }
}

void SortingOrderKeeper::LateFrame() {
  for (auto& [sprite, order] : orders) {
    if (sprite) sprite->Order = order;
  }
}

}  // namespace App::Vis
