/*
 * Derives an object's local position and size from its anchors, `at` and sizeDelta, relative to
 * the RectTransform directly above it. Setters change these inputs and then call Update, which
 * writes the position and, if the size or pivot has changed, informs the layouts and continues
 * with the children. Margins are only a pending input, which Settled turns into `at` and
 * sizeDelta. Placed works the other way and recomputes `at` from a position that was set
 * elsewhere.
 */
#include "engine/canvas/rect_transform.h"

#include "engine/canvas/layout.h"
#include "engine/core/object.h"

namespace Engine {

const RectTransform& RectTransform::Settled() const {
  if (!margin) return *this;
  auto& self = const_cast<RectTransform&>(*this);
  Margins free = *margin;
  self.margin.reset();
  Vector2 pivot = Pivot();
  // Margins count only on an axis whose anchors differ. With Left 10, Right 30 and a pivot of 0.5,
  // sizeDelta.x is -40 and at.x is 10 - 20 = -10.
  if (Anchor.Min.x != Anchor.Max.x) {
    self.sizeDelta.x = -free.Left - free.Right;
    self.at.x = free.Left + sizeDelta.x * pivot.x;
  }
  if (Anchor.Min.y != Anchor.Max.y) {
    self.sizeDelta.y = -free.Bottom - free.Top;
    self.at.y = free.Bottom + sizeDelta.y * pivot.y;
  }
  return *this;
}

void RectTransform::SetAnchors(Vector2 min, Vector2 max) {
  // Must come before the new anchors, because the anchors decide how margins are converted.
  Settled();
  ownPivot = Pivot();
  Anchor = {min, max};
  Update();
}

void RectTransform::SetPivot(Vector2 to) {
  Settled();
  ownPivot = to;
  Update();
}

void RectTransform::SetOffsetMin(Vector2 to) {
  Vector2 max = OffsetMax();
  sizeDelta = max - to;
  at = to + Scaled(sizeDelta, Pivot());
  Update();
}

void RectTransform::SetOffsetMax(Vector2 to) {
  Vector2 min = OffsetMin();
  sizeDelta = to - min;
  at = min + Scaled(sizeDelta, Pivot());
  Update();
}

void RectTransform::SetAnchoredPosition(Vector2 to) {
  Settled();
  if (at == to) return;
  at = to;
  Update();
}

void RectTransform::SetSizeDelta(Vector2 to) {
  Settled();
  if (sizeDelta == to) return;
  sizeDelta = to;
  Update();
}

void RectTransform::Fill(Margins margins) {
  ownPivot = Pivot();
  Anchor = {{0, 0}, {1, 1}};
  margin = margins;
  Owner()->SetLocalScale({1, 1, 1});
  Update();
}

void RectTransform::SetSize(Vector2 to) {
  if (to != size) SetSizeDelta(SizeDelta() + to - size);
}

// Solves Update backwards. In a parent 200 wide, with anchors and pivot at 0.5, a width of 50 at x
// = 10 gives sizeDelta.x = 50 and at.x = 10 + 25 - 100 = -65.
void RectTransform::Place(Vector2 lowerLeft, Vector2 newSize) {
  Settled();
  Ref<RectTransform> above = Above();
  Vector2 aboveSize = above ? above->size : Vector2(), pivot = Pivot();
  sizeDelta = newSize - Scaled(aboveSize, Anchor.Max - Anchor.Min);
  at = lowerLeft + Scaled(newSize, pivot) - Scaled(aboveSize, Anchor.Min + Scaled(Anchor.Max - Anchor.Min, pivot));
  Update();
}

void RectTransform::SetContentShift(Vector2 to) {
  if (contentShift == to) return;
  contentShift = to;
  UpdateBelow();
}

Rect RectTransform::Area() const {
  Vector2 min = -Scaled(size, Pivot());
  return {min.x, min.y, size.x, size.y};
}

std::array<Vector3, 4> RectTransform::Corners() const {
  Rect area = Area();
  Vector2 min = area.Min(), max = area.Max();
  const Matrix& world = Owner()->World();
  return {world.Apply(min), world.Apply({min.x, max.y}), world.Apply(max), world.Apply({max.x, min.y})};
}

Vector2 RectTransform::ToPart(Vector2 point) const {
  Vector2 from = point - Area().Min();
  return {size.x != 0 ? from.x / size.x : 0, size.y != 0 ? from.y / size.y : 0};
}

void RectTransform::Created() { Update(); }

// Somebody moved the object itself.
void RectTransform::Placed() {
  // Update moves the object too, and its own move must not be read back.
  if (isPlacing) return;
  Settled();
  Ref<RectTransform> above = Above();
  at = Owner()->LocalPosition().xy() - AnchorPoint(above.Get());
}

void RectTransform::ParentChanged() { Update(); }
void RectTransform::FieldsChanged() { Update(); }

Ref<RectTransform> RectTransform::Above() const {
  Ref<Object> parent = Owner()->Parent();
  return parent ? parent->Get<RectTransform>() : nullptr;
}

Vector2 RectTransform::AnchorPoint(const RectTransform* above) const {
  if (!above) return {};
  return above->Area().Min() + above->contentShift + Scaled(above->size, Anchor.Min + Scaled(Anchor.Max - Anchor.Min, Pivot()));
}

void RectTransform::Update() {
  Settled();
  Ref<RectTransform> above = Above();
  Vector2 newSize = sizeDelta;
  if (above) newSize += Scaled(above->size, Anchor.Max - Anchor.Min);
  isPlacing = true;
  Owner()->SetLocalPosition(Vector3(AnchorPoint(above.Get()) + at, Owner()->LocalPosition().z));
  isPlacing = false;
  // Children are positioned relative to this pivot and size, so a mere move doesn't affect them.
  if (newSize == size && usedPivot == Pivot()) return;
  // Children read the size from here, so it must be stored before UpdateBelow.
  size = newSize;
  usedPivot = Pivot();
  changes++;
  Layout::SizeChanged(*Owner());
  UpdateBelow();
}

void RectTransform::UpdateBelow() {
  for (Object* child : Owner()->AllChildren()) {
    if (Ref<RectTransform> rect = child->Get<RectTransform>()) rect->Update();
  }
}

}  // namespace Engine
