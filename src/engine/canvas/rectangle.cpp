/*
 * Places a rectangle within its parent's by combining anchors, which scale with the parent, with a
 * fixed position and a difference in size. The latter two may be unset or given as margins, so
 * ResolveDefaults must run before they are dereferenced. UpdateArea turns them into a local
 * position and a size, and passes changes on to layouts and child rectangles. TransformChanged
 * converts the position of a moved object back into anchoredPosition.
 */
#include "engine/canvas/rectangle.h"

#include "engine/canvas/layout.h"
#include "engine/core/object.h"

namespace Engine {

// Const getters call this, hence the const_cast. Once both values are set and no margin is
// waiting, it returns at once.
const Rectangle& Rectangle::ResolveDefaults() const {
  if (anchoredPosition && sizeDelta && !margin) return *this;
  auto& self = const_cast<Rectangle&>(*this);
  bool isWide = Anchor.Min.x != Anchor.Max.x, isTall = Anchor.Min.y != Anchor.Max.y;
  if (!anchoredPosition) self.anchoredPosition = Owner()->LocalPosition().xy();
  // If only the horizontal anchors differ, the default is (0, 100): as wide as the area between
  // the anchors, and 100 high.
  if (!sizeDelta) self.sizeDelta = Vector2(isWide ? 0 : 100, isTall ? 0 : 100);
  if (!margin) return *this;
  // On an axis where both sides are attached, the margins determine the size and position.
  if (isWide) {
    self.sizeDelta->x = -margin->Left - margin->Right;
    self.anchoredPosition->x = margin->Left + sizeDelta->x * Pivot().x;
  }
  if (isTall) {
    self.sizeDelta->y = -margin->Bottom - margin->Top;
    self.anchoredPosition->y = margin->Bottom + sizeDelta->y * Pivot().y;
  }
  // Margins are converted only once. If they were kept, the next call would overwrite positions
  // and sizes set since.
  self.margin.reset();
  return *this;
}

void Rectangle::SetAnchors(Vector2 min, Vector2 max) {
  // The default size and the margins depend on the anchors, so resolve them while the old anchors
  // still apply.
  ResolveDefaults();
  ownPivot = Pivot();  // Keep the current pivot, because the default pivot depends on the anchors.
  Anchor = {min, max};
  UpdateArea();
}

void Rectangle::SetPivot(Vector2 newPivot) {
  ResolveDefaults();
  ownPivot = newPivot;
  UpdateArea();
}

void Rectangle::SetOffsetMin(Vector2 newOffsetMin) {
  // Also resolves the defaults. Read before sizeDelta changes, to keep the upper right corner in
  // place.
  Vector2 max = OffsetMax();
  sizeDelta = max - newOffsetMin;
  anchoredPosition = newOffsetMin + Multiply(*sizeDelta, Pivot());
  UpdateArea();
}

void Rectangle::SetOffsetMax(Vector2 newOffsetMax) {
  Vector2 min = OffsetMin();
  sizeDelta = newOffsetMax - min;
  anchoredPosition = min + Multiply(*sizeDelta, Pivot());
  UpdateArea();
}

void Rectangle::SetAnchoredPosition(Vector2 newAnchoredPosition) {
  ResolveDefaults();
  if (anchoredPosition == newAnchoredPosition) return;
  anchoredPosition = newAnchoredPosition;
  UpdateArea();
}

void Rectangle::SetSizeDelta(Vector2 newSizeDelta) {
  ResolveDefaults();
  if (sizeDelta == newSizeDelta) return;
  sizeDelta = newSizeDelta;
  UpdateArea();
}

void Rectangle::Fill(Margins margins) {
  ownPivot = Pivot();  // Keep the current pivot, because the default pivot depends on the anchors.
  Anchor = {{0, 0}, {1, 1}};
  margin = margins;  // UpdateArea converts them to a position and a size.
  Owner()->SetLocalScale({1, 1, 1});
  UpdateArea();
}

void Rectangle::SetSize(Vector2 newSize) {
  // The part of the size that comes from the parent stays the same, so the difference goes into
  // sizeDelta. Stretched across a parent of 200 with a sizeDelta of -40, the size is 160; setting
  // 100 gives -40 + 100 - 160 = -100.
  if (newSize != size) SetSizeDelta(SizeDelta() + newSize - size);
}

void Rectangle::SetBounds(Vector2 lowerLeft, Vector2 newSize) {
  ResolveDefaults();
  Ref<Rectangle> parent = ParentRectangle();
  Vector2 parentSize = parent ? parent->size : Vector2(), pivot = Pivot();
  sizeDelta = newSize - Multiply(parentSize, Anchor.Max - Anchor.Min);
  Vector2 newPosition = lowerLeft + Multiply(newSize, pivot);
  // Leaves out the parent's content shift, which AnchorPoint adds later, so children placed by a
  // layout still move with it.
  Vector2 anchorPoint = Multiply(parentSize, Anchor.Min + Multiply(Anchor.Max - Anchor.Min, pivot));
  anchoredPosition = newPosition - anchorPoint;
  UpdateArea();
}

void Rectangle::SetContentShift(Vector2 newContentShift) {
  if (contentShift == newContentShift) return;
  contentShift = newContentShift;
  UpdateChildren();
}

Rect Rectangle::Area() const {
  Vector2 min = -Multiply(size, Pivot());
  return {min.x, min.y, size.x, size.y};
}

std::array<Vector3, 4> Rectangle::Corners() const {
  Rect area = Area();
  Vector2 min = area.Min(), max = area.Max();
  const Matrix& world = Owner()->World();
  return {world.Apply(min), world.Apply({min.x, max.y}), world.Apply(max), world.Apply({max.x, min.y})};
}

Vector2 Rectangle::ToNormalized(Vector2 point) const {
  Vector2 offset = point - Area().Min();
  // A rectangle without width or height yields 0 on that axis instead of dividing by zero.
  return {size.x != 0 ? offset.x / size.x : 0, size.y != 0 ? offset.y / size.y : 0};
}

void Rectangle::Created() { UpdateArea(); }

// Called when the object itself has been moved, rotated or scaled.
void Rectangle::TransformChanged() {
  if (isSettingPosition) return;  // Moved by UpdateArea, which has computed the position from `anchoredPosition`.
  ResolveDefaults();
  Ref<Rectangle> parent = ParentRectangle();
  anchoredPosition = Owner()->LocalPosition().xy() - AnchorPoint(parent.Get());
}

void Rectangle::ParentChanged() { UpdateArea(); }
void Rectangle::FieldsChanged() { UpdateArea(); }

Ref<Rectangle> Rectangle::ParentRectangle() const {
  Ref<Object> parent = Owner()->Parent();
  return parent ? parent->Get<Rectangle>() : nullptr;
}

Vector2 Rectangle::AnchorPoint(const Rectangle* parent) const {
  if (!parent) return {};
  // The parent's local coordinates start at its pivot, so its lower left corner is added first.
  // Between separate anchors, the pivot selects the point: anchors 0 and 1 with a pivot of 0.25 in
  // a width of 200 give 50 from the left.
  return parent->Area().Min() + parent->contentShift +
         Multiply(parent->size, Anchor.Min + Multiply(Anchor.Max - Anchor.Min, Pivot()));
}

void Rectangle::UpdateArea() {
  ResolveDefaults();
  Ref<Rectangle> parent = ParentRectangle();
  Vector2 newSize = *sizeDelta;
  if (parent) newSize += Multiply(parent->size, Anchor.Max - Anchor.Min);
  isSettingPosition = true;
  Owner()->SetLocalPosition(Vector3(AnchorPoint(parent.Get()) + *anchoredPosition, Owner()->LocalPosition().z));
  isSettingPosition = false;
  // The new position has already been written. Children depend only on the size and pivot, so a
  // plain move ends here.
  if (newSize == size && lastPivot == Pivot()) return;
  size = newSize;
  lastPivot = Pivot();
  changeCount++;
  Layout::NotifyResized(*Owner());
  UpdateChildren();
}

void Rectangle::UpdateChildren() {
  for (Object* child : Owner()->RawChildren()) {
    if (Ref<Rectangle> rect = child->Get<Rectangle>()) rect->UpdateArea();
  }
}

}  // namespace Engine
