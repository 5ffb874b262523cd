#pragma once

#include <array>
#include <optional>

#include "base/fields.h"
#include "base/vector.h"
#include "engine/core/component.h"

namespace Engine {

// The points of the parent's rectangle to which a rectangle is attached. Relative to the parent's size: (0, 0) is the
// lower left and (1, 1) the upper right corner. JSON files contain either words or numbers:
// - "top left", "bottom", "center", "fill", "top wide", "left tall". "wide" and "tall" attach it to both sides.
// - [x, y], or [min x, min y, max x, max y].
struct Anchors {
  Vector2 Min = {0.5f, 0.5f};
  Vector2 Max = {0.5f, 0.5f};
  bool operator==(const Anchors&) const = default;
};

// The space that stays free on each side. JSON files contain [left, bottom, right, top], or one number for all four.
struct Margins {
  float Left = 0;
  float Bottom = 0;
  float Right = 0;
  float Top = 0;
};

// The rectangle of an object on a canvas, relative to the rectangle of its parent. The position of the object is the
// pivot of the rectangle, and moving one also moves the other.
class Rectangle final : public Component {
public:
  Vector2 AnchorMin() const { return Anchor.Min; }
  Vector2 AnchorMax() const { return Anchor.Max; }
  // AnchoredPosition and SizeDelta stay the same, so the rectangle may move and change its size.
  void SetAnchors(Vector2 min, Vector2 max);
  Vector2 Pivot() const { return ownPivot.value_or((Anchor.Min + Anchor.Max) * 0.5f); }
  void SetPivot(Vector2 newPivot);  // AnchoredPosition and SizeDelta stay the same, so the rectangle may move.

  // The distances of the lower left and the upper right corner from the anchors.
  Vector2 OffsetMin() const { return AnchoredPosition() - Multiply(SizeDelta(), Pivot()); }
  Vector2 OffsetMax() const { return OffsetMin() + SizeDelta(); }
  void SetOffsetMin(Vector2 newOffsetMin);
  void SetOffsetMax(Vector2 newOffsetMax);
  // Another way to describe the same rectangle: the distance of the pivot from its anchor, and how much larger the
  // rectangle is than the area between the anchors.
  Vector2 AnchoredPosition() const { return *ResolveDefaults().anchoredPosition; }
  Vector2 SizeDelta() const { return *ResolveDefaults().sizeDelta; }
  void SetAnchoredPosition(Vector2 newAnchoredPosition);
  void SetSizeDelta(Vector2 newSizeDelta);
  // Fills the rectangle of the parent, except for the margins, and sets the scale to 1.
  void Fill(Margins margins = {});

  Vector2 Size() const { return size; }
  void SetSize(Vector2 newSize);  // Sets the width and the height, whatever the anchors are.
  void SetWidth(float newWidth) { SetSize({newWidth, size.y}); }
  void SetHeight(float newHeight) { SetSize({size.x, newHeight}); }
  // Moves and resizes the rectangle. The position is relative to the lower left corner of the parent's rectangle. Used
  // by layouts.
  void SetBounds(Vector2 lowerLeft, Vector2 newSize);

  void SetContentShift(Vector2 newContentShift);  // Moves the children, but not the rectangle itself.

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
  Vector2 AnchorPoint(const Rectangle* parent) const;  // The anchor in the parent's coordinates.
  void UpdateArea();
  void UpdateChildren();

  Anchors Anchor;
  // If unset, the centre of the anchors: a rectangle that is attached to a corner grows away from it.
  std::optional<Vector2> ownPivot;
  std::optional<Vector2> anchoredPosition;  // If unset, the position that the template has given the object.
  std::optional<Vector2> sizeDelta;         // If unset, 100 x 100, but 0 on an axis where the anchors differ.
  std::optional<Margins> margin;  // Set by templates and Fill until it has been converted to position and size.
  Vector2 size;
  Vector2 contentShift;
  Vector2 lastPivot;  // The pivot for which the children have been positioned.
  uint32_t changeCount = 0;
  bool isSettingPosition = false;
};

}  // namespace Engine

template <>
const ValueType& TypeOf<Engine::Anchors>();
template <>
const ValueType& TypeOf<Engine::Margins>();
