#pragma once

#include "engine/canvas/canvas.h"
#include "engine/draw/particles.h"

// A window only gets its sorting order when it opens. These components then adjust the order of the canvases and
// particles inside it.
namespace Lib::Vis {

// Draws its canvas `SortingOrderOffset` steps above the surrounding canvas.
class RelativeParentCanvasOrder final : public Engine::Component {
public:
  int SortingOrderOffset = 0;
  FIELDS(SortingOrderOffset)
  void InitCanvases();
  void Enabled() override { InitCanvases(); }
  void Started() override { InitCanvases(); }  // Needed again, because a new window gets its order only after Enabled.
};

// Draws its particles `SortingOrderOffset` steps above CustomRelativeCanvas, or above the surrounding canvas if
// RelativeToParentCanvas is true.
class CanvasParticleSorting final : public Engine::Component {
public:
  bool RelativeToParentCanvas = false;
  Ref<Engine::Canvas> CustomRelativeCanvas;
  float SortingOrderOffset = 0;  // Can be animated by a clip.
  FIELDS(RelativeToParentCanvas, CustomRelativeCanvas, SortingOrderOffset)
  void InitSortingOrder();
  void Enabled() override { InitSortingOrder(); }
  void Started() override { InitSortingOrder(); }
  void Frame() override;

private:
  int originalSortingOrder = 0;
};

}  // namespace Lib::Vis
