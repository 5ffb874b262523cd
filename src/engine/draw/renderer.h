#pragma once

#include <cstdint>

#include "engine/core/component.h"
#include "engine/core/object.h"
#include "engine/draw/painter.h"

namespace Engine {

class Camera;

// The layers that renderers are drawn in, from back to front.
enum class SortingLayer { Default, Units, CutSceneFg, AboveUnits, UI, UI2, UI_fg };
ENUM_NAMES(SortingLayer, Default, Units, CutSceneFg, AboveUnits, UI, UI2, UI_fg)

// The base class of everything that cameras show: sprites, particles, trails, world text and canvases. All renderers
// are drawn in one sequence, sorted by layer, order, depth and position in the scene tree.
class Renderer : public Component {
public:
  SortingLayer Layer = SortingLayer::Default;
  int Order = 0;
  bool OutsideMasks = false;     // Whether SpriteMasks hide it.
  bool IsDrawnByParent = false;  // Whether it is drawn as part of another renderer.

  virtual void Prepare() {}  // Called every frame before any camera draws.
  virtual Rect WorldBounds() const = 0;
  virtual int RenderLayer() const { return Owner()->Layer; }  // Determines which cameras show it.
  // During this call, Painter::View maps world coordinates at this renderer's depth to the camera's render target.
  virtual void Draw(Painter& painter, const Camera& camera) = 0;
  bool IsVisible() const { return isVisible; }  // Whether at least one camera showed it in the last frame.

  void Enabled() override;  // Overrides have to call the base implementation.
  void Disabled() override;

private:
  friend class SceneRenderer;
  int index = -1;  // Index in SceneRenderer::Renderers().
  // `isVisibleNow` is set while a frame is drawn. SceneRenderer::NotifyVisibility then copies it to `isVisible`.
  bool isVisible = false, isVisibleNow = false;
};

}  // namespace Engine
