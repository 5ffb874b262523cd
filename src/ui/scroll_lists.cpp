/*
 * Loads the items of a scrolling list as they come into view, fits an object's width to its
 * children, and snaps a strip to its items. In the list, Init only marks the layout as dirty. The
 * next LateFrame then updates the canvas layout, rebuilds the item list and loads what is visible,
 * and later Frame calls act only on items whose visibility has changed. Adding an item doesn't
 * mark the layout, so Init has to follow. The strip moves a little per Frame, towards a chosen
 * target or else the nearest item.
 */
#include "ui/scroll_lists.h"

#include <algorithm>
#include <cmath>

#include "engine/canvas/layout.h"
#include "engine/core/frame_time.h"
#include "ui/panel_item.h"

namespace App::Ui {

using Engine::Rectangle;
using Lib::Ui::PanelItem;

// UiScrollView

void UiScrollView::Created() { ScrollRect = Owner()->FindInParents<Engine::ScrollView>(); }

void UiScrollView::AddItem(Engine::Object& item, bool asFirstSibling) {
  item.SetParent(Owner());
  item.SetLocalScale(1);
  if (asFirstSibling) item.SetSiblingIndex(0);
}

void UiScrollView::RemoveItem(Engine::Object& item) {
  // Entries are matched by the object's address, so this comes before Destroy. Refresh then
  // rebuilds the list and scrolls back to its start.
  std::erase_if(items, [&](const Item& candidate) { return candidate.Object == &item; });
  item.Destroy();
  Refresh();
}

void UiScrollView::Init() {
  ScrollRect->SetNormalizedPosition({0, 1});  // The upper left corner.
  layoutDirty = true;
}

void UiScrollView::Refresh() {
  ReleaseAll();
  Init();
}

void UiScrollView::ReleaseAll() {
  for (const Ref<Engine::Object>& child : Owner()->Children()) {
    if (Ref<PanelItem> panel = child->Get<PanelItem>()) panel->Release();
  }
}

void UiScrollView::LateFrame() {
  if (!layoutDirty) return;
  // Cleared before Layout, so that an OnLayoutFinished handler that calls Init gets another layout
  // in the next LateFrame.
  layoutDirty = false;
  Layout();
}

void UiScrollView::Layout() {
  // IsItemVisible reads corners that depend on the layout, so the layout has to be up to date
  // first.
  Engine::Layout::UpdateDirty();
  items.clear();
  for (const Ref<Engine::Object>& child : Owner()->Children()) {
    bool isVisible = IsItemVisible(*child);
    if (Ref<BaseScrollItemView> view = child->Get<BaseScrollItemView>()) {
      view->Show(isVisible);
    } else if (Ref<PanelItem> panel = child->Get<PanelItem>()) {
      // Nothing is released here: Init alone keeps loaded panels, while Refresh calls ReleaseAll
      // beforehand.
      bool shouldLoad = isVisible && child->IsActive();
      if (shouldLoad) panel->Load();
    }
    items.push_back({child, isVisible});
  }
  UpdateBars();
  OnLayoutFinished();
}

void UiScrollView::UpdateBars() const {
  Vector2 contentSize = Get<Rectangle>()->Size(), viewSize = ScrollRect->Get<Rectangle>()->Size();
  if (ScrollRect->HorizontalBar) ScrollRect->HorizontalBar->Owner()->SetActive(contentSize.x > viewSize.x);
  else if (ScrollRect->VerticalBar) ScrollRect->VerticalBar->Owner()->SetActive(contentSize.y > viewSize.y);
}

void UiScrollView::Frame() {
  // Until the pending layout has run, the item list and the positions can be out of date.
  if (layoutDirty) return;
  for (Item& item : items) {
    if (!item.Object) continue;
    bool isVisible = IsItemVisible(*item.Object);
    if (isVisible == item.IsVisible) continue;
    item.IsVisible = isVisible;
    if (Ref<BaseScrollItemView> view = item.Object->Get<BaseScrollItemView>()) {
      view->Show(isVisible);
    } else if (Ref<PanelItem> panel = item.Object->Get<PanelItem>()) {
      if (isVisible) panel->Load();
      else panel->Release();
    }
  }
}

// Items that only touch the edge of the view also count as visible. With `OverscanItems`, so do items slightly outside
// the view, so that they are already loaded when the player scrolls to them.
bool UiScrollView::IsItemVisible(const Engine::Object& item) const {
  Ref<Rectangle> rectangle = item.Get<Rectangle>();
  if (!rectangle) return false;
  auto itemCorners = rectangle->Corners(), viewCorners = ScrollRect->Get<Rectangle>()->Corners();
  Vector2 itemMin = itemCorners[0].xy(), itemMax = itemCorners[2].xy();
  Vector2 viewMin = viewCorners[0].xy(), viewMax = viewCorners[2].xy();
  constexpr float tolerance = 1e-4f;
  // With OverscanItems = 1, an item 100 wide gets a margin of about 100. In a view from 0 to 500,
  // it counts as visible at 600 to 700, but not at 610 to 710.
  Vector2 margin = (itemMax - itemMin) * (float(OverscanItems) + tolerance);
  bool overlapsX = itemMax.x >= viewMin.x - margin.x && itemMin.x <= viewMax.x + margin.x;
  bool overlapsY = itemMax.y >= viewMin.y - margin.y && itemMin.y <= viewMax.y + margin.y;
  return overlapsX && overlapsY;
}

void HorizontalCustomContentSizeFitter::Recalculate() {
  std::vector<Ref<Engine::Object>> children = Owner()->Children();
  // Without children, the loop below would leave both edges infinite.
  if (children.empty()) return Owner()->GetOrAdd<Rectangle>()->SetWidth(0);
  float left = INFINITY, right = -INFINITY;
  for (const Ref<Engine::Object>& child : children) {
    // Takes the position as the child's middle. Children 100 wide at 0 and 150 reach from -50 to
    // 200, which gives a width of 250.
    float centerX = child->LocalPosition().x, halfWidth = child->GetOrAdd<Rectangle>()->SizeDelta().x / 2;
    left = std::min(left, centerX - halfWidth);
    right = std::max(right, centerX + halfWidth);
  }
  Owner()->GetOrAdd<Rectangle>()->SetWidth(right - left);
}

// ScrollRectSnap

void ScrollRectSnap::Init() { items = Container->Owner()->Children(); }

void ScrollRectSnap::CenterToItem(Ref<Engine::Object> item, std::function<void()> onFinish) {
  // Only stores the request; Frame does the moving. A second call before arrival replaces the
  // target and the callback, and the earlier callback is never called.
  targetItem = item;
  finishAction = std::move(onFinish);
}

float ScrollRectSnap::DistanceTo(const Engine::Object& item) const {
  // Positive if the item is left of the centre, so adding the result to the strip's x brings the
  // item to the centre.
  return Center->Owner()->Position().x - item.Position().x;
}

// Moves the strip towards the target item. If there is none, moves it towards the nearest item, unless the player is
// dragging the strip.
void ScrollRectSnap::Frame() {
  // Has to come before items are dereferenced below, because their objects can disappear after
  // Init.
  std::erase_if(items, [](const Ref<Engine::Object>& item) { return !item; });
  if (items.empty()) return;
  float nearestDistance = DistanceTo(*items[0]);
  for (const Ref<Engine::Object>& item : items) {
    float distance = DistanceTo(*item);
    if (std::abs(distance) < std::abs(nearestDistance)) nearestDistance = distance;
    if (!ScaleCurve.Keys.empty()) item->SetLocalScale(ScaleCurve.At(std::abs(distance)));
  }
  if (!targetItem) {
    if (!isDragged) Glide(nearestDistance);
    return;
  }
  float remainingDistance = DistanceTo(*targetItem);
  Glide(remainingDistance);
  constexpr float tolerance = 0.01f;
  if (std::abs(remainingDistance) >= tolerance) return;
  targetItem = nullptr;
  // The callback is taken out of the field before it runs, so it can call CenterToItem again
  // without its new callback being cleared.
  if (auto finish = std::exchange(finishAction, nullptr)) finish();
}

void ScrollRectSnap::Glide(float distance) {
  if (distance == 0) return;
  Engine::Object& strip = *Container->Owner();
  // Covers a share of the distance, so the strip slows down as it arrives. With a speed of 10 and
  // a step of 0.02 s, 100 units shrink to 80. The clamp stops a long frame from overshooting.
  strip.SetX(strip.Position().x + distance * std::clamp(Engine::Time.Step * SnapSpeed, 0.f, 1.f));
}

}  // namespace App::Ui
