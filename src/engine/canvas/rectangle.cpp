#include "engine/canvas/rectangle.h"

#include "engine/canvas/layout.h"
#include "engine/core/object.h"

namespace Engine {

const Rectangle& Rectangle::Resolved() const {
  if (at && sizeDelta && !margin) return *this;
  auto& self = const_cast<Rectangle&>(*this);
  bool isWide = Anchor.Min.x != Anchor.Max.x, isTall = Anchor.Min.y != Anchor.Max.y;
  if (!at) self.at = Owner()->LocalPosition().xy();
  if (!sizeDelta) self.sizeDelta = Vector2(isWide ? 0 : 100, isTall ? 0 : 100);
  if (!margin) return *this;
  if (isWide) {
    self.sizeDelta->x = -margin->Left - margin->Right;
    self.at->x = margin->Left + sizeDelta->x * Pivot().x;
  }
  if (isTall) {
    self.sizeDelta->y = -margin->Bottom - margin->Top;
    self.at->y = margin->Bottom + sizeDelta->y * Pivot().y;
  }
  self.margin.reset();
  return *this;
}

void Rectangle::SetAnchors(Vector2 min, Vector2 max) {
  Resolved();
  ownPivot = Pivot();
  Anchor = {min, max};
  Update();
}

void Rectangle::SetPivot(Vector2 newPivot) {
  Resolved();
  ownPivot = newPivot;
  Update();
}

void Rectangle::SetOffsetMin(Vector2 newOffsetMin) {
  Vector2 max = OffsetMax();
  sizeDelta = max - newOffsetMin;
  at = newOffsetMin + Scaled(*sizeDelta, Pivot());
  Update();
}

void Rectangle::SetOffsetMax(Vector2 newOffsetMax) {
  Vector2 min = OffsetMin();
  sizeDelta = newOffsetMax - min;
  at = min + Scaled(*sizeDelta, Pivot());
  Update();
}

void Rectangle::SetAnchoredPosition(Vector2 newAnchoredPosition) {
  Resolved();
  if (at == newAnchoredPosition) return;
  at = newAnchoredPosition;
  Update();
}

void Rectangle::SetSizeDelta(Vector2 newSizeDelta) {
  Resolved();
  if (sizeDelta == newSizeDelta) return;
  sizeDelta = newSizeDelta;
  Update();
}

void Rectangle::Fill(Margins margins) {
  ownPivot = Pivot();
  Anchor = {{0, 0}, {1, 1}};
  margin = margins;
  Owner()->SetLocalScale({1, 1, 1});
  Update();
}

void Rectangle::SetSize(Vector2 newSize) {
  if (newSize != size) SetSizeDelta(SizeDelta() + newSize - size);
}

void Rectangle::SetBounds(Vector2 lowerLeft, Vector2 newSize) {
  Resolved();
  Ref<Rectangle> parent = ParentRectangle();
  Vector2 parentSize = parent ? parent->size : Vector2(), pivot = Pivot();
  sizeDelta = newSize - Scaled(parentSize, Anchor.Max - Anchor.Min);
  at = lowerLeft + Scaled(newSize, pivot) - Scaled(parentSize, Anchor.Min + Scaled(Anchor.Max - Anchor.Min, pivot));
  Update();
}

void Rectangle::SetContentShift(Vector2 newContentShift) {
  if (contentShift == newContentShift) return;
  contentShift = newContentShift;
  UpdateChildren();
}

Rect Rectangle::Area() const {
  Vector2 min = -Scaled(size, Pivot());
  return {min.x, min.y, size.x, size.y};
}

std::array<Vector3, 4> Rectangle::Corners() const {
  Rect area = Area();
  Vector2 min = area.Min(), max = area.Max();
  const Matrix& world = Owner()->World();
  return {world.Apply(min), world.Apply({min.x, max.y}), world.Apply(max), world.Apply({max.x, min.y})};
}

Vector2 Rectangle::ToNormalized(Vector2 point) const {
  Vector2 from = point - Area().Min();
  return {size.x != 0 ? from.x / size.x : 0, size.y != 0 ? from.y / size.y : 0};
}

void Rectangle::Created() { Update(); }

// Called when the object itself has been moved, rotated or scaled.
void Rectangle::TransformChanged() {
  if (isPlacing) return;
  Resolved();
  Ref<Rectangle> parent = ParentRectangle();
  at = Owner()->LocalPosition().xy() - AnchorPoint(parent.Get());
}

void Rectangle::ParentChanged() { Update(); }
void Rectangle::FieldsChanged() { Update(); }

Ref<Rectangle> Rectangle::ParentRectangle() const {
  Ref<Object> parent = Owner()->Parent();
  return parent ? parent->Get<Rectangle>() : nullptr;
}

Vector2 Rectangle::AnchorPoint(const Rectangle* parent) const {
  if (!parent) return {};
  return parent->Area().Min() + parent->contentShift +
         Scaled(parent->size, Anchor.Min + Scaled(Anchor.Max - Anchor.Min, Pivot()));
}

void Rectangle::Update() {
  Resolved();
  Ref<Rectangle> parent = ParentRectangle();
  Vector2 newSize = *sizeDelta;
  if (parent) newSize += Scaled(parent->size, Anchor.Max - Anchor.Min);
  isPlacing = true;
  Owner()->SetLocalPosition(Vector3(AnchorPoint(parent.Get()) + *at, Owner()->LocalPosition().z));
  isPlacing = false;
  if (newSize == size && usedPivot == Pivot()) return;
  size = newSize;
  usedPivot = Pivot();
  changes++;
  Layout::NotifyResized(*Owner());
  UpdateChildren();
}

void Rectangle::UpdateChildren() {
  for (Object* child : Owner()->RawChildren()) {
    if (Ref<Rectangle> rect = child->Get<Rectangle>()) rect->Update();
  }
}

}  // namespace Engine
