/*
 * Positions canvas rectangles and converts between their local coordinates, screen pixels and
 * world coordinates. The setters write straight to the rectangle, the other functions only read,
 * and nothing is remembered between calls. GetScreenRect projects through a camera, while
 * ToScreenSpaceRect and PointLocalToScreenSpace work from position, scale and pivot alone, with y
 * growing downwards. Both ignore rotation.
 */
#include "framework/rect_extensions.h"

#include "engine/canvas/canvas.h"
#include "engine/core/world.h"

namespace Kelvar {

using Engine::Rectangle;

// The preset's number is the index into the table, so the table and the enum must change together.
// TopRight, for example, is 2 and gives {1, 1} for both anchors. The offset is applied for
// BottomStretch too.
void SetAnchor(Rectangle& rectangle, AnchorPresets preset, int offsetX, int offsetY) {
  struct Anchors {
    Vector2 min, max;
  };
  // In the order of AnchorPresets.
  static constexpr Anchors presets[] = {{{0, 1}, {0, 1}},
                                        {{0.5f, 1}, {0.5f, 1}},
                                        {{1, 1}, {1, 1}},
                                        {{0, 0.5f}, {0, 0.5f}},
                                        {{0.5f, 0.5f}, {0.5f, 0.5f}},
                                        {{1, 0.5f}, {1, 0.5f}},
                                        {{0, 0}, {0, 0}},
                                        {{0.5f, 0}, {0.5f, 0}},
                                        {{1, 0}, {1, 0}},
                                        {},
                                        {{0, 0}, {0, 1}},
                                        {{1, 0}, {1, 1}},
                                        {{0.5f, 0}, {0.5f, 1}},
                                        {{0, 1}, {1, 1}},
                                        {{0, 0.5f}, {1, 0.5f}},
                                        {{0, 0}, {1, 0}},
                                        {{0, 0}, {1, 1}}};
  rectangle.SetAnchoredPosition({float(offsetX), float(offsetY)});
  auto [min, max] = presets[size_t(preset)];
  bool changesAnchors = preset != AnchorPresets::BottomStretch;  // Its entry in `presets` is empty.
  if (changesAnchors) rectangle.SetAnchors(min, max);
}

void SetPivot(Rectangle& rectangle, PivotPresets preset) {
  // The presets are rows of three, from the top left to the bottom right.
  int column = int(preset) % 3, row = int(preset) / 3;
  // Halving maps 0, 1, 2 to 0, 0.5, 1. Rows count downwards but pivots upwards, hence the
  // subtraction: BottomRight is 8, so column 2 and row 2 give {1, 0}.
  rectangle.SetPivot({float(column) / 2, 1 - float(row) / 2});
}

void ResetOffset(Rectangle& rectangle) {
  rectangle.SetOffsetMin({});
  rectangle.SetOffsetMax({});
}

// Needs a canvas to be found from the rectangle's object. A canvas without its own camera uses the
// world's.
Rect GetScreenRect(const Rectangle& rectangle) {
  Ref<Engine::Canvas> canvas = rectangle.Owner()->FindInParents<Engine::Canvas>();
  Ref<Engine::Camera> camera = canvas->ViewCamera();
  if (!camera) camera = Engine::World::Current().Get<Engine::Camera>();
  auto corners = rectangle.Corners();
  return Rect::Between(camera->ToScreen(corners[0]), camera->ToScreen(corners[2]));  // Two opposite corners.
}

Rect ToScreenSpaceRect(const Rectangle& rectangle) {
  Vector3 scale = rectangle.Owner()->Scale(), position = rectangle.Owner()->Position();
  float width = rectangle.Size().x * scale.x, height = rectangle.Size().y * scale.y;
  float left = position.x - rectangle.Pivot().x * width;
  // The object's position is that of its pivot, measured from the bottom of the screen. With a
  // screen height of 1000, y 400, height 100 and pivot 0.5, the top is 1000 - 400 - 50 = 550.
  float top = float(Engine::Screen.Height) - position.y - (1 - rectangle.Pivot().y) * height;
  return {left, top, width, height};
}

Vector2 PointLocalToScreenSpace(const Rectangle& rectangle, Vector2 point) {
  Vector3 scale = rectangle.Owner()->Scale(), position = rectangle.Owner()->Position();
  float width = rectangle.Size().x * scale.x, height = rectangle.Size().y * scale.y;
  // Adds the scaled point to the corner that ToScreenSpaceRect calculates, so {0, 0} gives that
  // corner.
  return {position.x + point.x * scale.x - rectangle.Pivot().x * width,
          point.y * scale.y + float(Engine::Screen.Height) - position.y - (1 - rectangle.Pivot().y) * height};
}

Vector3 PointLocalToWorldSpace(const Rectangle& rectangle, Vector3 point) {
  Vector2 size = rectangle.Size(), pivot = rectangle.Pivot();
  return rectangle.Owner()->ToWorld({point.x - size.x * pivot.x, point.y - (1 - pivot.y) * size.y, point.z});
}

Vector3 PointRelativeLocalToWorldSpace(const Rectangle& rectangle, Vector3 point) {
  // For a size of 200 by 100, {0.5, 0.5} becomes {100, 50}. z isn't a fraction and passes through
  // unchanged.
  return PointLocalToWorldSpace(rectangle, {point.x * rectangle.Size().x, point.y * rectangle.Size().y, point.z});
}

Vector3 CenterOf(const Engine::Object& object) {
  Ref<Rectangle> rectangle = object.Get<Rectangle>();
  // The area is in local coordinates. Objects without a rectangle use their position.
  return rectangle ? object.ToWorld(rectangle->Area().Center()) : object.Position();
}

Vector3 GetCanvasPosition(const Engine::Object& object) {
  Ref<Engine::Canvas> canvas = object.FindInParents<Engine::Canvas>();
  return canvas ? canvas->Owner()->ToLocal(object.Position()) : Vector3();
}

}  // namespace Kelvar
