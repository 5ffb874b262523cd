/*
 * Keeps a queue of layouts that need to run and computes where their children go. MarkDirty puts a
 * layout into dirtyLayouts, and UpdateDirty empties the queue in rounds, innermost layouts first,
 * by calling UpdateLayout. Rows, columns and grids place their children with Rectangle::SetBounds,
 * which reports changes of size through NotifyResized and so may queue further layouts. Positions
 * count from the container's lower left corner, so code that fills from the top has to convert
 * them.
 */
#include "engine/canvas/layout.h"

#include <algorithm>
#include <cmath>

#include "engine/canvas/graphic.h"
#include "engine/core/object.h"

namespace Engine {
namespace {

std::vector<Ref<Layout>> dirtyLayouts;

int Depth(const Object& object) {
  int depth = 0;
  for (Ref<Object> parent = object.Parent(); parent; parent = parent->Parent()) depth++;
  return depth;
}

}  // namespace

void Layout::MarkDirty() {
  // A layout is queued at most once, and the resizing it does during its own update doesn't queue
  // it again. A disabled layout is skipped here and marked by Enabled later.
  if (isDirty || isUpdating || !IsEnabledInScene()) return;
  isDirty = true;
  dirtyLayouts.emplace_back(this);
}

// Goes only one level up. If the parent's layout then resizes its own rectangle, that change is
// reported in turn.
void Layout::NotifyResized(Object& object) {
  if (Ref<Layout> layout = object.Get<Layout>()) layout->MarkDirty();
  Ref<Object> parent = object.Parent();
  if (!parent) return;
  if (Ref<Layout> parentLayout = parent->Get<Layout>()) parentLayout->MarkDirty();
}

void Layout::Rebuild(const Ref<Object>& root) {
  for (const Ref<Layout>& layout : root->FindAllInChildren<Layout>()) layout->MarkDirty();
  UpdateDirty();
}

void Layout::UpdateDirty() {
  // Start with the innermost layouts, because their size may determine the size of the layouts around them. New sizes
  // may require another round. Layouts that contradict each other never settle, so stop after 10 rounds.
  for (int round = 0; round < 10 && !dirtyLayouts.empty(); round++) {
    std::vector<std::pair<int, Ref<Layout>>> sortedLayouts;
    for (const Ref<Layout>& layout : dirtyLayouts) {
      if (layout) sortedLayouts.emplace_back(Depth(*layout->Owner()), layout);
    }
    // Cleared before the updates, so that layouts marked during this round are kept for the next
    // one.
    dirtyLayouts.clear();
    std::stable_sort(sortedLayouts.begin(), sortedLayouts.end(),
                     [](const auto& a, const auto& b) { return a.first > b.first; });
    for (const auto& [depth, layout] : sortedLayouts) {
      // Reset before the update, so that a later resize can queue the layout again. A parent still
      // waiting in sortedLayouts keeps its flag and simply runs later in the same round.
      layout->isDirty = false;
      Ref<Rectangle> container = layout->Get<Rectangle>();
      if (!container || !layout->IsEnabledInScene()) continue;
      layout->isUpdating = true;
      layout->UpdateLayout(*container);
      layout->isUpdating = false;
      UpdateCount++;
    }
  }
}

std::vector<Layout::Item> Layout::Items() const {
  std::vector<Item> items;
  for (Object* child : Owner()->RawChildren()) {
    if (!child->IsActiveSelf() || child->IsDying()) continue;
    // A child without a Rectangle gets one, even if its LayoutElement then excludes it.
    Ref<Rectangle> rect = child->GetOrAdd<Rectangle>();
    Item item{rect, rect->Size()};
    if (Ref<LayoutElement> element = child->Get<LayoutElement>(); element && element->IsEnabled()) {
      if (element->Ignore) continue;
      if (element->Width >= 0) item.Size.x = element->Width;
      if (element->Height >= 0) item.Size.y = element->Height;
      item.Weight = element->Weight;
    }
    items.push_back(item);
  }
  return items;
}

Vector2 Layout::InnerSize() const {
  Vector2 size = Get<Rectangle>()->Size();
  return {size.x - Padding.Left - Padding.Right, size.y - Padding.Bottom - Padding.Top};
}

void Line::UpdateLayout(Rectangle& container) {
  auto mainAxis = [this](auto& vector) -> auto& { return isRow ? vector.x : vector.y; };
  auto crossAxis = [this](auto& vector) -> auto& { return isRow ? vector.y : vector.x; };
  std::vector<Item> items = Items();
  // Three items of 50 with a gap of 10 use 170. The check for empty keeps the unsigned size() - 1
  // from wrapping around.
  float usedLength = items.empty() ? 0 : Gap * float(items.size() - 1);
  float totalWeight = 0;
  for (const Item& item : items) {
    usedLength += mainAxis(item.Size);
    totalWeight += item.Weight;
  }
  if (Fit && isRow) container.SetWidth(usedLength + Padding.Left + Padding.Right);
  if (Fit && !isRow) container.SetHeight(usedLength + Padding.Bottom + Padding.Top);

  // Read after Fit has resized the container, which leaves no free length to align or share.
  Vector2 innerSize = InnerSize();
  // With a free length of 60 and no weights, a column starts at 0 if Align.Min.y is 1 (top), at 30
  // in the centre and at 60 at the bottom.
  float freeLength = mainAxis(innerSize) - usedLength;
  // The distance of the next child from the left side of a row or the top of a column.
  float offset = totalWeight > 0 ? 0 : freeLength * (isRow ? Align.Min.x : 1 - Align.Min.y);
  for (Item& item : items) {
    // Children with a weight share the free space.
    if (totalWeight > 0) mainAxis(item.Size) += std::max(0.0f, freeLength) * item.Weight / totalWeight;
    if (Stretch) crossAxis(item.Size) = crossAxis(innerSize);
    Vector2 position = {Padding.Left, Padding.Bottom};
    // A column begins at the top, but y is counted from the bottom.
    mainAxis(position) += isRow ? offset : mainAxis(innerSize) - offset - mainAxis(item.Size);
    crossAxis(position) += (crossAxis(innerSize) - crossAxis(item.Size)) * crossAxis(Align.Min);
    item.Rect->SetBounds(position, item.Size);
    offset += mainAxis(item.Size) + Gap;
  }
}

void Grid::UpdateLayout(Rectangle& container) {
  std::vector<Item> items = Items();
  Vector2 innerSize = InnerSize(), cellStep = Cell + Gap;
  // n columns need n cells but only n - 1 gaps, so one gap is added to the width before dividing:
  // 320 with cells of 100 and gaps of 10 gives 330 / 110 = 3.
  int columnCount = Columns;
  // As many columns as fit. The 0.01 allows for rounding errors.
  if (columnCount <= 0) columnCount = std::max(1, int((innerSize.x + Gap.x + 0.01f) / std::max(1.0f, cellStep.x)));
  int itemCount = int(items.size());
  int rowCount = (itemCount + columnCount - 1) / columnCount;
  int usedColumnCount = std::min(columnCount, std::max(itemCount, 1));
  Vector2 usedSize = {float(usedColumnCount) * cellStep.x - Gap.x, float(rowCount) * cellStep.y - Gap.y};
  if (Fit) {
    // Without items there are 0 rows and usedSize.y is -Gap.y, hence the lower limit of 0.
    container.SetHeight(std::max(0.0f, usedSize.y) + Padding.Bottom + Padding.Top);
    innerSize = InnerSize();
  }
  float left = Padding.Left + (innerSize.x - usedSize.x) * Align.Min.x;
  float top = container.Size().y - Padding.Top - (innerSize.y - usedSize.y) * (1 - Align.Min.y);
  for (int i = 0; i < itemCount; i++) {
    auto column = float(i % columnCount), row = float(i / columnCount);
    // SetBounds expects the lower left corner, so the cell's height is subtracted from its top.
    items[size_t(i)].Rect->SetBounds({left + column * cellStep.x, top - row * cellStep.y - Cell.y}, Cell);
  }
}

void ContentFit::UpdateLayout(Rectangle& rect) {
  Ref<Graphic> content = Get<Graphic>();
  if (!content) return;
  // Set the width first, because the height of wrapped text depends on it.
  if (Width) rect.SetWidth(content->PreferredSize().x + Padding.Left + Padding.Right);
  if (Height) rect.SetHeight(content->PreferredSize().y + Padding.Bottom + Padding.Top);
}

}  // namespace Engine
