#include "framework/rect_extensions.h"

#include "engine/canvas/canvas.h"
#include "engine/core/world.h"

namespace Kelvar {

using Engine::Rectangle;

void SetAnchor(Rectangle& rect, AnchorPresets preset, int offsetX, int offsetY) {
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
  rect.SetAnchoredPosition({float(offsetX), float(offsetY)});
  auto [min, max] = presets[size_t(preset)];
  if (preset != AnchorPresets::BottomStretch) rect.SetAnchors(min, max);
}

void SetPivot(Rectangle& rect, PivotPresets preset) {
  // The presets are rows of three, from the top left to the bottom right.
  int column = int(preset) % 3, row = int(preset) / 3;
  rect.SetPivot({float(column) / 2, 1 - float(row) / 2});
}

void ResetOffset(Rectangle& rect) {
  rect.SetOffsetMin({});
  rect.SetOffsetMax({});
}

Rect GetScreenRect(const Rectangle& rect) {
  Ref<Engine::Canvas> canvas = rect.Owner()->FindInParents<Engine::Canvas>();
  Ref<Engine::Camera> camera = canvas->ViewCamera();
  if (!camera) camera = Engine::World::Current().Get<Engine::Camera>();
  auto corners = rect.Corners();
  return Rect::Between(camera->ToScreen(corners[0]), camera->ToScreen(corners[2]));
}

Rect ToScreenSpaceRect(const Rectangle& rect) {
  Vector3 scale = rect.Owner()->Scale(), position = rect.Owner()->Position();
  float width = rect.Size().x * scale.x, height = rect.Size().y * scale.y;
  return {position.x - rect.Pivot().x * width,
          float(Engine::Screen.Height) - position.y - (1 - rect.Pivot().y) * height, width, height};
}

Vector2 PointLocalToScreenSpace(const Rectangle& rect, Vector2 point) {
  Vector3 scale = rect.Owner()->Scale(), position = rect.Owner()->Position();
  float width = rect.Size().x * scale.x, height = rect.Size().y * scale.y;
  return {position.x + point.x * scale.x - rect.Pivot().x * width,
          point.y * scale.y + float(Engine::Screen.Height) - position.y - (1 - rect.Pivot().y) * height};
}

Vector3 PointLocalToWorldSpace(const Rectangle& rect, Vector3 point) {
  Vector2 size = rect.Size(), pivot = rect.Pivot();
  return rect.Owner()->ToWorld({point.x - size.x * pivot.x, point.y - (1 - pivot.y) * size.y, point.z});
}

Vector3 PointRelativeLocalToWorldSpace(const Rectangle& rect, Vector3 point) {
  return PointLocalToWorldSpace(rect, {point.x * rect.Size().x, point.y * rect.Size().y, point.z});
}

Vector3 CenterOf(const Engine::Object& object) {
  Ref<Rectangle> rect = object.Get<Rectangle>();
  return rect ? object.ToWorld(rect->Area().Center()) : object.Position();
}

Vector3 GetCanvasPosition(const Engine::Object& object) {
  Ref<Engine::Canvas> canvas = object.FindInParents<Engine::Canvas>();
  return canvas ? canvas->Owner()->ToLocal(object.Position()) : Vector3();
}

}  // namespace Kelvar
