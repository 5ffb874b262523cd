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

// The root of a UI. Everything below it is laid out within its rectangle and drawn in the order of the tree. With its
// own camera, it fills the view of that camera; otherwise its rectangle determines its size. A canvas inside another
// one is a part of it, unless OverridesOrder is set. A disabled canvas is hidden and ignores touches, but its
// components keep running.
class Canvas final : public Renderer {
public:
  Canvas() { Layer = SortingLayer::UI; }

  Ref<Engine::Camera> Camera;
  bool OverridesOrder = false;  // Uses its own Layer and Order, even inside another canvas.

  // If it has its own camera, every screen shows at least this many units of the canvas. Wider screens show more at the
  // sides, narrower ones more above and below.
  Vector2 ReferenceSize = {1920, 1080};

  FIELDS(Camera, Named("OverrideOrder", OverridesOrder), Layer, Order, ReferenceSize)

  // Returns the canvas whose layer and order apply: this one, or the one that it is a part of.
  Ref<Canvas> SortingCanvas();
  // Returns its own camera, or that of a canvas around it. If there is neither, returns the last camera that draws it.
  Ref<Engine::Camera> ViewCamera() const;

  void Created() override { FitToCamera(); }
  void Enabled() override;
  void Disabled() override;
  Rect WorldBounds() const override;
  // The layer of the outermost canvas, so that the same cameras show this canvas, too.
  int RenderLayer() const override;
  void Prepare() override;
  void Draw(Painter& painter, const Engine::Camera& camera) override;

  // The front-most object that catches touches at a point of the screen.
  struct Hit {
    Ref<Engine::Object> Object;  // Null if there is none.
    Ref<Engine::Camera> ViewCamera;
  };
  // Returns the front-most object at this point. Skips objects for which `canPick` returns false.
  static Hit Pick(Vector2 pixel, const std::function<bool(const Object&)>& canPick = {});
  // Converts a pixel of the screen to the coordinates of a rectangle. Without a camera, uses that of the rectangle's
  // canvas.
  static std::optional<Vector2> ToLocal(const Rectangle& rect, Vector2 pixel,
                                        const Ref<Engine::Camera>& camera = nullptr);

  static void MarkOrderDirty();  // Call this when something that can be drawn or touched has been enabled or disabled.

private:
  // One step of drawing the canvas. The steps are also used to find out what has been touched. They are collected again
  // after changes to the tree and after MarkOrderDirty.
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
  bool IsDrawnByParent() const;  // Whether it is a part of another canvas.
  bool IsHidden() const;         // Whether a canvas around it is disabled.
  Canvas* ParentCanvas() const;
  const Canvas& OutermostCanvas() const;
  const std::vector<Step>& Steps();
  void CollectSteps(Object& object, Inherited inherited);
  void FitToCamera();
  void BeginMask(Painter& painter, const Step& step, float pixelsPerUnit);
  float RasterScale(const Engine::Camera& camera) const;

  std::vector<Step> steps;
  uint64_t stepsVersion = 0;
  std::vector<Rect> openMaskBounds;  // The bounds of the masks around the current step, while the canvas is drawn.
};

// Determines which canvas gets a touch: the one with the highest priority, then the one that is drawn last. A canvas
// also works without a Raycaster. If it has a disabled one, it ignores touches.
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

// Lets touches of this object and its descendants pass through to what is behind. Doesn't affect descendant canvases
// with OverridesOrder, because these handle touches separately. They need their own IgnoreTouches.
class IgnoreTouches : public Component {
public:
  void Enabled() override { Canvas::MarkOrderDirty(); }
  void Disabled() override { Canvas::MarkOrderDirty(); }
};

// Clips its object and all descendants to its rectangle, including touches. Doesn't affect descendant canvases with
// OverridesOrder, because these are drawn separately. With IsAlphaMask, the image on the same object determines what is
// visible. Then the image itself is hidden, and the mask needs additional draw calls.
class ClipMask final : public Component {
public:
  bool IsAlphaMask = false;
  FIELDS(IsAlphaMask)
  void Enabled() override { Canvas::MarkOrderDirty(); }
  void Disabled() override { Canvas::MarkOrderDirty(); }
};

}  // namespace Engine
