#pragma once

#include <array>
#include <optional>

#include "base/fields.h"
#include "base/vector.h"
#include "engine/core/component.h"

namespace Engine {

// Which points of the rectangle above one holds on to, as parts of it: (0, 0) is the lower left, (1, 1) the upper
// right. In files a word or two will do: "top left", "bottom", "center", "fill", "top wide", "left tall", where wide
// and tall hold on to both sides. Or [x, y], or [min x, min y, max x, max y].
struct Anchors {
  Vector2 Min = {0.5f, 0.5f};
  Vector2 Max = {0.5f, 0.5f};
  bool operator==(const Anchors&) const = default;
};

// What stays free at the left, bottom, right and top; in files also one number for all four.
struct Margins {
  float Left = 0;
  float Bottom = 0;
  float Right = 0;
  float Top = 0;
};

// The rectangle of something on the UI canvas, within the rectangle above it. The object's own position is the
// rectangle's pivot, and moving either moves the other.
class Rectangle final : public Component {
public:
  Vector2 AnchorMin() const { return Anchor.Min; }
  Vector2 AnchorMax() const { return Anchor.Max; }
  void SetAnchors(Vector2 min, Vector2 max);  // Keeps anchored position and size delta.
  Vector2 Pivot() const { return ownPivot.value_or((Anchor.Min + Anchor.Max) * 0.5f); }
  void SetPivot(Vector2 to);  // Keeps the anchored position, so the rectangle moves.

  // From the anchors to the rectangle's corners.
  Vector2 OffsetMin() const { return AnchoredPosition() - Scaled(SizeDelta(), Pivot()); }
  Vector2 OffsetMax() const { return OffsetMin() + SizeDelta(); }
  void SetOffsetMin(Vector2 to);
  void SetOffsetMax(Vector2 to);
  // The same, as the pivot's distance from its point between the anchors, and how much larger than their distance
  // the rectangle is.
  Vector2 AnchoredPosition() const { return *Resolved().at; }
  Vector2 SizeDelta() const { return *Resolved().sizeDelta; }
  void SetAnchoredPosition(Vector2 to);
  void SetSizeDelta(Vector2 to);
  void Fill(Margins margins = {});  // Anchors at all corners, scale 1.

  Vector2 Size() const { return size; }
  void SetSize(Vector2 to);  // Whatever the anchors are.
  void SetWidth(float to) { SetSize({to, size.y}); }
  void SetHeight(float to) { SetSize({size.x, to}); }
  void SetBounds(Vector2 lowerLeft, Vector2 newSize);  // From the lower left of the rectangle above. For layouts.

  void SetContentShift(Vector2 to);  // Moves all that lies on it, and not itself.

  Rect Area() const;                          // Around the pivot, which is (0, 0).
  std::array<Vector3, 4> Corners() const;     // In the world, from the lower left clockwise.
  Vector2 ToNormalized(Vector2 point) const;  // A local point as parts of the rectangle.
  uint32_t ChangeCount() const {
    return changes;
  }  // Counts new sizes and pivots, so that pictures know when they're old.

  void Created() override;
  void TransformChanged() override;
  void ParentChanged() override;
  void FieldsChanged() override;

  FIELDS(Anchor, Named("Pivot", ownPivot), Named("At", at), Named("Size", sizeDelta), Named("Margin", margin))

private:
  static Vector2 Scaled(Vector2 a, Vector2 b) { return {a.x * b.x, a.y * b.y}; }
  const Rectangle& Resolved() const;
  Ref<Rectangle> ParentRectangle() const;
  Vector2 AnchorPoint(const Rectangle* above) const;  // In the local space of the object above.
  void Update();
  void UpdateChildren();

  Anchors Anchor;
  std::optional<Vector2> ownPivot;   // Else the middle of the anchors: what holds on to a corner grows from there.
  std::optional<Vector2> at;         // Else where the file says that the object stands.
  std::optional<Vector2> sizeDelta;  // Else 100 by 100, or as large as what it holds on to.
  std::optional<Margins> margin;     // From a file, until it has become position and size.
  Vector2 size;
  Vector2 contentShift;
  Vector2 usedPivot;  // By the rectangles below, as they lie now.
  uint32_t changes = 0;
  bool isPlacing = false;
};

}  // namespace Engine

template <>
const ValueType& TypeOf<Engine::Anchors>();
template <>
const ValueType& TypeOf<Engine::Margins>();
