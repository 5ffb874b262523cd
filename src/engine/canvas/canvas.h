#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/canvas/rectangle.h"
#include "engine/draw/camera.h"
#include "engine/draw/renderer.h"

namespace Engine {

class ClipMask;
class Graphic;

// The root of a UI. Its descendants are laid out within its rectangle and drawn in tree order. A canvas with its own
// camera fills that camera's view; others keep the size of their rectangle. A canvas inside another one is drawn as
// part of it, unless OverridesOrder is set. A disabled canvas is hidden and ignores touches, but the components inside
// it keep running.
class Canvas final : public Renderer {
public:
  Canvas() { Layer = SortingLayer::UI; }

  Ref<Engine::Camera> Camera;
  bool OverridesOrder = false;  // Uses its own Layer and Order, even inside another canvas.

  // For a canvas with its own camera: the minimum size of the visible area, in canvas units. Wider screens show more at
  // the sides, narrower ones more above and below.
  Vector2 ReferenceSize = {1920, 1080};

  FIELDS(Camera, Named("OverrideOrder", OverridesOrder), Layer, Order, ReferenceSize)

  // Returns the canvas whose layer and order apply: this one, or the enclosing one that it is part of.
  Ref<Canvas> SortingCanvas();
  // Returns the canvas's own camera, or that of the nearest enclosing canvas that has one. If there is none, returns
  // the topmost on-screen camera that shows the canvas.
  Ref<Engine::Camera> ViewCamera() const;

  void Created() override { FitToCamera(); }
  void Enabled() override;
  void Disabled() override;
  Rect WorldBounds() const override;
  // Returns the layer of the outermost canvas, so that nested canvases are shown by the same cameras.
  int RenderLayer() const override;
  void Prepare() override;
  void Draw(Painter& painter, const Engine::Camera& camera) override;

  // The front-most object that catches touches at a point on the screen.
  struct Hit {
    Ref<Engine::Object> Object;  // Null if there is none.
    Ref<Engine::Camera> ViewCamera;
  };
  // Returns the front-most object at this point. Skips objects for which `canPick` returns false.
  static Hit Pick(Vector2 pixel, const std::function<bool(const Object&)>& canPick = {});
  // Converts a screen position in pixels to the local coordinates of a rectangle. If `camera` is null, uses the camera
  // of the rectangle's canvas.
  static std::optional<Vector2> ToLocal(const Rectangle& rect, Vector2 pixel,
                                        const Ref<Engine::Camera>& camera = nullptr);

  // Call this after enabling or disabling something that can be drawn or touched, and after changing OverridesOrder.
  static void MarkOrderDirty();

private:
  // One step of drawing the canvas, also used for hit testing. The steps are cached until the tree changes or
  // MarkOrderDirty is called.
  struct Step {
    enum { Draw, BeginClip, EndClip } Kind;
    Ref<Rectangle> Area;
    Engine::Graphic* Graphic = nullptr;
    ClipMask* Mask = nullptr;
    bool IsTouchable = false;
    int Priority = 0;
  };
  // Settings that apply to an object and all its descendants.
  struct Inherited {
    bool IsTouchable = true;
    bool IsIgnored = false;
    int Priority = 0;
  };
  bool IsDrawnByParent() const;  // Whether it is drawn as part of another canvas.
  bool IsHidden() const;         // Whether an enclosing canvas is disabled.
  Canvas* ParentCanvas() const;
  const Canvas& OutermostCanvas() const;
  const std::vector<Step>& Steps();
  void CollectSteps(Object& object, Inherited inherited);
  void FitToCamera();
  void BeginMask(Painter& painter, const Step& step, float pixelsPerUnit);
  float RasterScale(const Engine::Camera& camera) const;

  std::vector<Step> steps;
  uint64_t stepsVersion = 0;
  std::vector<Rect> openMaskBounds;  // While drawing: the bounds of all masks around the current step.
};

// Determines which canvas receives a touch: the one with the highest priority. If several canvases have the same
// priority, the front-most one receives it. A Raycaster is optional, but a disabled one makes the canvas ignore
// touches.
class Raycaster : public Component {
public:
  int Priority = 0;
  FIELDS(Priority)
  void SetPriority(int newPriority) {
    Priority = newPriority;
    Canvas::MarkOrderDirty();
  }
  void Enabled() override { Canvas::MarkOrderDirty(); }
  void Disabled() override { Canvas::MarkOrderDirty(); }
};

// Lets touches pass through this object and its descendants to whatever is behind them. Doesn't affect descendant
// canvases with OverridesOrder, which handle touches separately and need their own IgnoreTouches.
class IgnoreTouches : public Component {
public:
  void Enabled() override { Canvas::MarkOrderDirty(); }
  void Disabled() override { Canvas::MarkOrderDirty(); }
};

// Clips its object and all descendants to the object's rectangle, for both drawing and touches. Doesn't affect
// descendant canvases with OverridesOrder, because they are drawn separately. With IsAlphaMask, the alpha of the image
// on the same object determines what is visible. The image itself is then hidden, and the mask costs additional draw
// calls.
class ClipMask final : public Component {
public:
  bool IsAlphaMask = false;
  FIELDS(IsAlphaMask)
  void Enabled() override { Canvas::MarkOrderDirty(); }
  void Disabled() override { Canvas::MarkOrderDirty(); }
};

}  // namespace Engine
