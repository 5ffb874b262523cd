#pragma once

#include "engine/canvas/layout.h"

namespace App::Ui {

// How the shop's page is arranged: posters, which say how wide they are, stand at its left, one below the other, and
// the shelves share what is left beside them. Posters for which that side is too short go below the shelves, two in a
// row. The shopkeeper stands where there is room.
class ShopPage final : public Engine::Layout {
public:
  float Gap = 0;
  RequiredRef<Engine::Object> Keeper;
  FIELDS(Padding, Gap, Keeper)

  void Frame() override;  // The shopkeeper comes along when the page is scrolled.

private:
  void Apply(Engine::Rectangle& own) override;

  float keeperTop = 0;   // Below the page's upper edge...
  float keeperRoom = 0;  // ... and how far they can go from there.
};

}  // namespace App::Ui
