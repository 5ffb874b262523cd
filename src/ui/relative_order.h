#pragma once

#include "engine/canvas/canvas.h"
#include "engine/draw/particles.h"

// Windows get their order when they open. These two keep what is drawn by itself within a window in step with it.
namespace Lib::Vis {

// A canvas so many steps above the one around it.
class RelativeParentCanvasOrder final : public Engine::Component {
public:
  int SortingOrderOffset = 0;
  FIELDS(SortingOrderOffset)
  void InitCanvases();
  void Enabled() override { InitCanvases(); }
  void Started() override { InitCanvases(); }  // By now a window that has just opened has its place.
};

// Particles so many steps above a canvas: that around them, or another.
class CanvasParticleSorting final : public Engine::Component {
public:
  bool RelativeToParentCanvas = false;
  Ref<Engine::Canvas> CustomRelativeCanvas;
  float SortingOrderOffset = 0;  // A clip may change it.
  FIELDS(RelativeToParentCanvas, CustomRelativeCanvas, SortingOrderOffset)
  void InitSortingOrder();
  void Enabled() override { InitSortingOrder(); }
  void Started() override { InitSortingOrder(); }
  void Frame() override;

private:
  int originalSortingOrder = 0;
};

}  // namespace Lib::Vis
