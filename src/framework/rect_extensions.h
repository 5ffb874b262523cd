#pragma once

#include "engine/canvas/rectangle.h"
#include "engine/core/object.h"

namespace Kelvar {

enum class AnchorPresets {
  TopLeft,
  TopCenter,
  TopRight,
  MiddleLeft,
  MiddleCenter,
  MiddleRight,
  BottomLeft,
  BottonCenter,
  BottomRight,
  BottomStretch,
  VertStretchLeft,
  VertStretchRight,
  VertStretchCenter,
  HorStretchTop,
  HorStretchMiddle,
  HorStretchBottom,
  StretchAll,
};
enum class PivotPresets {
  TopLeft,
  TopCenter,
  TopRight,
  MiddleLeft,
  MiddleCenter,
  MiddleRight,
  BottomLeft,
  BottomCenter,
  BottomRight,
};

// The anchored position first, then the anchors; BottomStretch leaves them as they are.
void SetAnchor(Engine::Rectangle& rect, AnchorPresets preset, int offsetX = 0, int offsetY = 0);
void SetPivot(Engine::Rectangle& rect, PivotPresets preset);
void ResetOffset(Engine::Rectangle& rect);

Rect GetScreenRect(const Engine::Rectangle& rect);  // In pixels, as its canvas's camera shows it.

// For canvases whose units are pixels: measured from the top of the screen.
Rect ToScreenSpaceRect(const Engine::Rectangle& rect);
Vector2 PointLocalToScreenSpace(const Engine::Rectangle& rect, Vector2 point);
// Points counted from the rectangle's left edge; the relative ones in parts of its size.
Vector3 PointLocalToWorldSpace(const Engine::Rectangle& rect, Vector3 point);
Vector3 PointRelativeLocalToWorldSpace(const Engine::Rectangle& rect, Vector3 point);

Vector3 CenterOf(const Engine::Object& object);  // In the world. Its position may lie at its edge.

Vector3 GetCanvasPosition(const Engine::Object& object);  // In the space of the nearest canvas; zero without one.

}  // namespace Kelvar
