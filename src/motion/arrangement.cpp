/*
 * Positions objects in rows and grids, and turns or scales decorations. LayoutList and Grid
 * compute positions from a fixed cell size, while HorizontalAligner reads the width of each
 * collider. HorizontalAligner only marks its row as dirty when its list changes, and LateFrame
 * then moves the objects once, however many changes the frame had.
 */
#include "motion/arrangement.h"

#include <algorithm>

#include "engine/core/collider.h"
#include "engine/core/frame_time.h"
#include "engine/core/random.h"

namespace App::Vis {

void LayoutList::Layout() {
  // Three children with a width of 2 start at 2 * (1 - 3) / 2 = -2 and end up at -2, 0 and 2.
  float childX = ItemSize.x * float(1 - Owner()->ChildCount()) / 2;  // Centres the row.
  for (const Ref<Engine::Object>& child : Owner()->Children()) {
    child->SetLocalPosition({childX, 0, 0});
    childX += ItemSize.x;
  }
}

void Rotate::Frame() { Owner()->SetLocalRotation(Owner()->LocalRotation() + Speed * Engine::Time.Step); }

void RandomTransform::Started() {
  if (UseRandomRotation) Owner()->SetLocalRotation(Engine::Random.Float(MinAngle, MaxAngle));
  if (UseRandomScale) Owner()->SetLocalScale(Engine::Random.Float(MinScale, MaxScale));
}

}  // namespace App::Vis

namespace Lib::Vis {

int Grid::GetCellCount() const { return Owner()->ChildCount(); }

// Searches by name, so the order of the children doesn't matter. Returns null if there is no such
// cell.
Ref<Engine::Object> Grid::GetCell(int index) const {
  std::string name = std::to_string(index);
  for (const Ref<Engine::Object>& cell : Owner()->Children()) {
    if (cell->Name == name) return cell;
  }
  return nullptr;
}

void Grid::Create() {
  for (const Ref<Engine::Object>& cell : Owner()->Children()) cell->Destroy();
  // The centre of the first cell, not its corner. With a Width of 4 and 4 columns, x is (1 - 4) /
  // 2 = -1.5.
  Vector2 topLeftCell((CellWidth() - Width) / 2, (Height - CellHeight()) / 2);
  for (int i = 0; i < Rows * Col; i++) {
    Ref<Engine::Object> cell = Engine::Object::New(std::to_string(i), Owner());
    int column = i % Col, row = i / Col;
    cell->SetLocalPosition({topLeftCell.x + float(column) * CellWidth(), topLeftCell.y - float(row) * CellHeight()});
  }
}

static float ColliderWidth(const Engine::Object& object) {
  Ref<Engine::BoxCollider> box = object.Get<Engine::BoxCollider>();
  return box ? box->Size.x : 0;
}

void HorizontalAligner::InitFromTransform(const Engine::Object& object) {
  Clear();
  for (const Ref<Engine::Object>& child : object.Children()) AddChildren(child);
}

void HorizontalAligner::Clear() {
  children.clear();
  dirtyLayout = true;
}

void HorizontalAligner::AddChildren(Ref<Engine::Object> object) {
  if (std::ranges::find(children, object) == children.end()) children.push_back(object);
  dirtyLayout = true;
}

Ref<Engine::Object> HorizontalAligner::RemoveChildren(Ref<Engine::Object> object) {
  std::erase(children, object);
  dirtyLayout = true;
  return object;
}

Vector2 HorizontalAligner::TotalSize() const {
  // The size is unsigned, so subtracting 1 from an empty list's size would wrap around to a huge
  // number of gaps.
  if (children.empty()) return {};
  Vector2 size = Vector2(HorizontalGap, VerticalGap) * float(children.size() - 1);
  // DoLayout only uses the width. Other callers may also need the height.
  for (const Ref<Engine::Object>& child : children) {
    if (Ref<Engine::BoxCollider> box = child->Get<Engine::BoxCollider>()) size += box->Size;
  }
  return size;
}

void HorizontalAligner::DoLayout() {
  // Must come first, because TotalSize and the loop below dereference each child.
  std::erase_if(children, [](const Ref<Engine::Object>& child) { return !child; });
  float left = 0;
  // Widths of 2 and 4 with a gap of 1 total 7. Centred, the row starts at -3.5 and the objects are
  // at -2.5 and 1.5.
  if (Align != Alignment::Left) left = -TotalSize().x;
  if (Align == Alignment::Center) left /= 2;
  for (const Ref<Engine::Object>& child : children) {
    float width = ColliderWidth(*child);
    child->SetLocalX(left + width / 2);
    left += width + HorizontalGap;
  }
}

void HorizontalAligner::LateFrame() {
  if (dirtyLayout) DoLayout();
  dirtyLayout = false;
}

}  // namespace Lib::Vis
