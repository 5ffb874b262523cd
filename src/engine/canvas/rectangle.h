#pragma once

#include <array>
#include <optional>

#include "base/fields.h"
#include "base/vector.h"
#include "engine/core/component.h"

namespace Engine {

// The points on the parent's rectangle that a rectangle is attached to, as fractions of the parent's size: (0, 0) is
// the lower left corner, (1, 1) the upper right. In JSON files, either words or numbers:
// - "top left", "bottom", "center", "fill", "top wide", "left tall". "wide" attaches it to the left and right sides,
//   "tall" to the top and bottom.
// - [x, y], or [min x, min y, max x, max y].
struct Anchors {
  Vector2 Min = {0.5f, 0.5f};
  Vector2 Max = {0.5f, 0.5f};
  bool operator==(const Anchors&) const = default;
};

// The space to leave free on each side. In JSON files, either [left, bottom, right, top] or one number for all sides.
struct Margins {
  float Left = 0;
  float Bottom = 0;
  float Right = 0;
  float Top = 0;
};

// The rectangle of an object on a canvas, relative to the parent's rectangle. Its pivot is always at the object's
// position, so moving one also moves the other.
class Rectangle final : public Component {
public:
  Vector2 AnchorMin() const { return Anchor.Min; }
  Vector2 AnchorMax() const { return Anchor.Max; }
  // Keeps AnchoredPosition and SizeDelta, so the rectangle may move and change size.
  void SetAnchors(Vector2 min, Vector2 max);
  Vector2 Pivot() const { return ownPivot.value_or((Anchor.Min + Anchor.Max) * 0.5f); }
  void SetPivot(Vector2 newPivot);  // Keeps AnchoredPosition and SizeDelta, so the rectangle may move.

  // The offsets of the lower left corner from AnchorMin, and of the upper right corner from AnchorMax.
  Vector2 OffsetMin() const { return AnchoredPosition() - Multiply(SizeDelta(), Pivot()); }
  Vector2 OffsetMax() const { return OffsetMin() + SizeDelta(); }
  void SetOffsetMin(Vector2 newOffsetMin);
  void SetOffsetMax(Vector2 newOffsetMax);
  // An alternative to OffsetMin and OffsetMax: the offset of the pivot from its anchor (see AnchorPoint), and how much
  // larger the rectangle is than the area between the anchors.
  Vector2 AnchoredPosition() const { return *ResolveDefaults().anchoredPosition; }
  Vector2 SizeDelta() const { return *ResolveDefaults().sizeDelta; }
  void SetAnchoredPosition(Vector2 newAnchoredPosition);
  void SetSizeDelta(Vector2 newSizeDelta);
  // Fills the parent's rectangle except for the margins, and resets the scale to 1.
  void Fill(Margins margins = {});

  Vector2 Size() const { return size; }
  void SetSize(Vector2 newSize);  // Sets the width and height, regardless of the anchors.
  void SetWidth(float newWidth) { SetSize({newWidth, size.y}); }
  void SetHeight(float newHeight) { SetSize({size.x, newHeight}); }
  // Moves and resizes the rectangle. `lowerLeft` is relative to the lower left corner of the parent's rectangle. Used
  // by layouts.
  void SetBounds(Vector2 lowerLeft, Vector2 newSize);

  void SetContentShift(Vector2 newContentShift);  // Offsets the children, but not the rectangle itself.

  Rect Area() const;                       // Relative to the pivot.
  std::array<Vector3, 4> Corners() const;  // In world coordinates, clockwise from the lower left corner.
  // Converts a local point to fractions of the rectangle's size: (0, 0) is the lower left corner, (1, 1) the upper
  // right.
  Vector2 ToNormalized(Vector2 point) const;
  // Incremented when the size or the pivot changes, so that graphics can detect that their mesh is outdated.
  uint32_t ChangeCount() const { return changeCount; }

  void Created() override;
  void TransformChanged() override;
  void ParentChanged() override;
  void FieldsChanged() override;

  FIELDS(Anchor, Named("Pivot", ownPivot), Named("At", anchoredPosition), Named("Size", sizeDelta),
         Named("Margin", margin))

private:
  static Vector2 Multiply(Vector2 a, Vector2 b) { return {a.x * b.x, a.y * b.y}; }
  // Gives unset fields their default values, and converts the margins to a position and a size.
  const Rectangle& ResolveDefaults() const;
  Ref<Rectangle> ParentRectangle() const;
  Vector2 AnchorPoint(const Rectangle* parent) const;  // Where the pivot is attached, in the parent's coordinates.
  void UpdateArea();
  void UpdateChildren();

  Anchors Anchor;
  // By default, the centre of the anchors, so that a rectangle attached to a corner grows away from it.
  std::optional<Vector2> ownPivot;
  std::optional<Vector2> anchoredPosition;  // By default, the object's local position.
  std::optional<Vector2> sizeDelta;         // By default, 100 x 100, but 0 on an axis where the anchors differ.
  std::optional<Margins> margin;            // Set by templates and Fill, cleared when converted to a position and size.
  Vector2 size;
  Vector2 contentShift;
  Vector2 lastPivot;  // The pivot when the children were last positioned.
  uint32_t changeCount = 0;
  bool isSettingPosition = false;
};

}  // namespace Engine

template <>
const ValueType& TypeOf<Engine::Anchors>();
template <>
const ValueType& TypeOf<Engine::Margins>();
