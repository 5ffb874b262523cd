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
  if (isDirty || isApplying || !IsEnabledInScene()) return;
  isDirty = true;
  dirtyLayouts.emplace_back(this);
}

void Layout::NotifyResized(Object& object) {
  if (Ref<Layout> own = object.Get<Layout>()) own->MarkDirty();
  Ref<Object> parent = object.Parent();
  if (!parent) return;
  if (Ref<Layout> parentLayout = parent->Get<Layout>()) parentLayout->MarkDirty();
}

void Layout::Rebuild(const Ref<Object>& from) {
  for (const Ref<Layout>& layout : from->FindAllInChildren<Layout>()) layout->MarkDirty();
  Run();
}

void Layout::Run() {
  // Start with the innermost layouts, because the size of their content may determine the size of what is around them.
  // New sizes may require another round. Layouts that contradict each other never finish, so stop after 10 rounds.
  for (int round = 0; round < 10 && !dirtyLayouts.empty(); round++) {
    std::vector<std::pair<int, Ref<Layout>>> sorted;
    for (const Ref<Layout>& layout : dirtyLayouts) {
      if (layout) sorted.emplace_back(-Depth(*layout->Owner()), layout);
    }
    dirtyLayouts.clear();
    std::stable_sort(sorted.begin(), sorted.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
    for (const auto& [depth, layout] : sorted) {
      layout->isDirty = false;
      Ref<Rectangle> own = layout->Get<Rectangle>();
      if (!own || !layout->IsEnabledInScene()) continue;
      layout->isApplying = true;
      layout->Apply(*own);
      layout->isApplying = false;
      ApplyCount++;
    }
  }
}

std::vector<Layout::Item> Layout::Items() const {
  std::vector<Item> items;
  for (Object* child : Owner()->RawChildren()) {
    if (!child->IsActiveSelf() || child->IsDying()) continue;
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

void Line::Apply(Rectangle& own) {
  auto along = [this](auto& of) -> auto& { return isRow ? of.x : of.y; };
  auto across = [this](auto& of) -> auto& { return isRow ? of.y : of.x; };
  std::vector<Item> items = Items();
  float used = items.empty() ? 0 : Gap * float(items.size() - 1), totalWeight = 0;
  for (const Item& item : items) used += along(item.Size), totalWeight += item.Weight;
  if (Fit && isRow) own.SetWidth(used + Padding.Left + Padding.Right);
  if (Fit && !isRow) own.SetHeight(used + Padding.Bottom + Padding.Top);

  Vector2 space = InnerSize();
  float remaining = along(space) - used;
  // Distance from the side where the first child is.
  float start = totalWeight > 0 ? 0 : remaining * (isRow ? Align.Min.x : 1 - Align.Min.y);
  for (Item& item : items) {
    if (totalWeight > 0) along(item.Size) += std::max(0.0f, remaining) * item.Weight / totalWeight;
    if (Stretch) across(item.Size) = across(space);
    Vector2 position = {Padding.Left, Padding.Bottom};
    along(position) += isRow ? start : along(space) - start - along(item.Size);
    across(position) += (across(space) - across(item.Size)) * across(Align.Min);
    item.Rect->SetBounds(position, item.Size);
    start += along(item.Size) + Gap;
  }
}

void Grid::Apply(Rectangle& own) {
  std::vector<Item> items = Items();
  Vector2 space = InnerSize(), step = Cell + Gap;
  int columns = Columns;
  if (columns <= 0) columns = std::max(1, int((space.x + Gap.x + 0.01f) / std::max(1.0f, step.x)));
  int count = int(items.size()), rows = (count + columns - 1) / columns;
  Vector2 used = {float(std::min(columns, std::max(count, 1))) * step.x - Gap.x, float(rows) * step.y - Gap.y};
  if (Fit) {
    own.SetHeight(std::max(0.0f, used.y) + Padding.Bottom + Padding.Top);
    space = InnerSize();
  }
  float left = Padding.Left + (space.x - used.x) * Align.Min.x;
  float top = own.Size().y - Padding.Top - (space.y - used.y) * (1 - Align.Min.y);
  for (int i = 0; i < count; i++) {
    auto column = float(i % columns), row = float(i / columns);
    items[size_t(i)].Rect->SetBounds({left + column * step.x, top - row * step.y - Cell.y}, Cell);
  }
}

void ContentFit::Apply(Rectangle& own) {
  Ref<Graphic> content = Get<Graphic>();
  if (!content) return;
  // Set the width first, because the height of a wrapped text depends on it.
  if (Width) own.SetWidth(content->PreferredSize().x + Padding.Left + Padding.Right);
  if (Height) own.SetHeight(content->PreferredSize().y + Padding.Bottom + Padding.Top);
}

}  // namespace Engine
