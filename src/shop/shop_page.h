#pragma once

#include "engine/canvas/layout.h"

namespace App::Ui {

// Arranges the shop's page. Posters, which have a fixed width, are on the left, one below the other. The shelves use
// the rest of the width beside them. Posters that don't fit on the left go below the shelves, two in a row. The
// shopkeeper stands where there is room.
class ShopPage final : public Engine::Layout {
public:
  float Gap = 0;
  RequiredRef<Engine::Object> Keeper;
  FIELDS(Padding, Gap, Keeper)

  void Frame() override;  // Moves the shopkeeper when the page is scrolled.

private:
  void UpdateLayout(Engine::Rectangle& page) override;

  float keeperTop = 0;   // The distance from the page's upper edge.
  float keeperRoom = 0;  // How far the shopkeeper can move down from there.
};

}  // namespace App::Ui
