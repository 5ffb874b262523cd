#pragma once

#include "engine/canvas/layout.h"

namespace App::Ui {

// The layout of the shop page. Posters, which have a fixed width, form a column on the left. The shelves fill the
// remaining width. Posters that don't fit into the left column go below the shelves, two per row. The shopkeeper stands
// in the column with the most free space.
class ShopPage final : public Engine::Layout {
public:
  float Gap = 0;
  RequiredRef<Engine::Object> Keeper;
  FIELDS(Padding, Gap, Keeper)

  void Frame() override;  // Moves the shopkeeper when the page is scrolled.

private:
  void UpdateLayout(Engine::Rectangle& page) override;

  void ShowKeeper(float room, float scale);

  float keeperTop = 0;   // The distance from the top of the page.
  float keeperRoom = 0;  // How far the shopkeeper can move down from `keeperTop`.
};

}  // namespace App::Ui
