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

// Sets the anchors and the anchored position. BottomStretch leaves the anchors unchanged.
void SetAnchor(Engine::Rectangle& rectangle, AnchorPresets preset, int offsetX = 0, int offsetY = 0);
void SetPivot(Engine::Rectangle& rectangle, PivotPresets preset);
void ResetOffset(Engine::Rectangle& rectangle);

Rect GetScreenRect(const Engine::Rectangle& rectangle);  // In pixels, as seen by the canvas's camera.

// Convert a rectangle, or a point relative to its upper left corner, to pixels relative to the screen's upper left
// corner. Only for canvases whose units are pixels.
Rect ToScreenSpaceRect(const Engine::Rectangle& rectangle);
Vector2 PointLocalToScreenSpace(const Engine::Rectangle& rectangle, Vector2 point);
// Convert a point relative to a rectangle's lower left corner to world coordinates. The result is shifted vertically
// unless the pivot is vertically centred. The relative version expects fractions of the rectangle's size.
Vector3 PointLocalToWorldSpace(const Engine::Rectangle& rectangle, Vector3 point);
Vector3 PointRelativeLocalToWorldSpace(const Engine::Rectangle& rectangle, Vector3 point);

// Returns the object's centre in world coordinates. Unlike Object::Position, it doesn't depend on the pivot.
Vector3 CenterOf(const Engine::Object& object);

Vector3 GetCanvasPosition(const Engine::Object& object);  // Relative to the nearest canvas. Zero if there is none.

}  // namespace Kelvar
