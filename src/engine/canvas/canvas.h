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

// A surface for the UI: everything below it is laid out in its rectangle and drawn in the order of the tree. With a
// camera of its own it fills that camera's view; else it is as large as its rectangle says, wherever it stands. One
// inside another is part of it, unless it overrides the order. Switched off, it is hidden and hears no fingers, while
// its components keep running.
class Canvas final : public Renderer {
public:
  Canvas() { Layer = SortingLayer::UI; }

  Ref<Engine::Camera> Camera;
  bool OverridesOrder = false;

  // So many units of the canvas any screen shows at least. Longer ones show more to the sides, others above and below.
  Vector2 ReferenceSize = {1920, 1080};

  FIELDS(Camera, Named("OverrideOrder", OverridesOrder), Layer, Order, ReferenceSize)

  // Whose layer and order it is drawn with: its own, or those of the canvas that it is part of.
  Ref<Canvas> SortingCanvas();
  // Its own camera, or that of the canvas around it, or the one that shows it last.
  Ref<Engine::Camera> ViewCamera() const;

  void Created() override { FitToCamera(); }
  void Enabled() override;
  void Disabled() override;
  Rect WorldBounds() const override;
  int RenderLayer() const override;  // One within another is seen by the same cameras.
  void Prepare() override;
  void Draw(Painter& painter, const Engine::Camera& camera) override;

  // The front-most thing under a point of the screen.
  struct Hit {
    Ref<Object> On;  // None when there is nothing.
    Ref<Engine::Camera> ViewCamera;
  };
  static Hit Pick(Vector2 pixel, const std::function<bool(const Object&)>& isMeant = {});  // Maybe behind others.
  // A point of the screen in the space of a rectangle, as the camera sees it; without one, the canvas's own camera.
  static std::optional<Vector2> ToLocal(const Rectangle& rect, Vector2 pixel,
                                        const Ref<Engine::Camera>& camera = nullptr);

  static void MarkOrderDirty();  // Something that is drawn or touched was switched on or off.

private:
  // What is drawn and touched, in its order. It only changes with the tree.
  struct Step {
    enum { Draw, BeginClip, EndClip } Kind;
    Ref<Rectangle> Area;
    Graphic* Shown = nullptr;
    ClipMask* Mask = nullptr;
    bool IsTouchable = false;
    int Priority = 0;
  };
  struct Inherited {
    bool IsTouchable = true;
    bool IsIgnored = false;
    int Priority = 0;
  };
  bool IsDrawnByParent() const;  // Of the canvas around it, which draws it.
  bool IsHidden() const;         // With a canvas around it.
  Canvas* ParentCanvas() const;
  const std::vector<Step>& Steps();
  void Collect(Object& object, Inherited from);
  void FitToCamera();
  float RasterScale(const Engine::Camera& camera) const;

  std::vector<Step> steps;
  uint64_t stepsVersion = 0;
  std::vector<Rect> clips;  // While it is drawn.
};

// The touches of a canvas. What has the higher priority gets them first, then what is drawn later. Canvases work
// without one; a disabled one keeps all fingers off.
class Raycaster : public Component {
public:
  int Priority = 0;
  FIELDS(Priority)
  void SetPriority(int to) {
    Priority = to;
    Canvas::MarkOrderDirty();
  }
  void Enabled() override { Canvas::MarkOrderDirty(); }
  void Disabled() override { Canvas::MarkOrderDirty(); }
};

// Lets touches through to what lies below, here and on everything that hangs on it.
class IgnoreTouches : public Component {
public:
  void Enabled() override { Canvas::MarkOrderDirty(); }
  void Disabled() override { Canvas::MarkOrderDirty(); }
};

// Shows and lets touch only what lies inside its rectangle; or, more costly, inside the picture on its object, which
// is not seen itself.
class ClipMask final : public Component {
public:
  bool IsAlphaMask = false;
  FIELDS(IsAlphaMask)
  void Enabled() override { Canvas::MarkOrderDirty(); }
  void Disabled() override { Canvas::MarkOrderDirty(); }
};

}  // namespace Engine
