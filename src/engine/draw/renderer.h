#pragma once

#include <cstdint>

#include "engine/core/component.h"
#include "engine/core/object.h"
#include "engine/draw/painter.h"

namespace Engine {

class Camera;

// From back to front.
enum class SortingLayer { Default, Units, CutSceneFg, AboveUnits, UI, UI2, UI_fg };
ENUM_NAMES(SortingLayer, Default, Units, CutSceneFg, AboveUnits, UI, UI2, UI_fg)

// Whatever cameras see: sprites, particles, trails, texts in the world, canvases. They all stand in one list, sorted
// by layer, order, depth and the place in the scene's tree.
class Renderer : public Component {
public:
  SortingLayer Layer = SortingLayer::Default;
  int Order = 0;
  bool OutsideMasks = false;     // Hidden where a SpriteMask lies.
  bool IsDrawnByParent = false;  // Another renderer draws it, in its own turn.

  virtual void Prepare() {}  // Before the first camera of a frame looks.
  virtual Rect WorldBounds() const = 0;
  virtual int RenderLayer() const { return Owner()->Layer; }  // Which cameras see it.
  // The painter's View leads from the world, at this renderer's depth, to the camera's picture.
  virtual void Draw(Painter& painter, const Camera& camera) = 0;
  bool IsVisible() const { return isVisible; }  // In the picture of at least one camera, since the last frame.

  void Enabled() override;  // Overriders call these.
  void Disabled() override;

private:
  friend class SceneRenderer;
  int place = -1;  // In the list of all.
  bool isVisible = false, isVisibleNow = false;
};

}  // namespace Engine
