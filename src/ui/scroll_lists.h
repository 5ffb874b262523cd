#pragma once

#include <vector>

#include "base/event.h"
#include "engine/canvas/scroll_view.h"
#include "engine/core/curve.h"
#include "engine/core/object.h"

// Scrollable lists and strips.
namespace App::Ui {

// An item in a UiScrollView. PnlShowHide contains its expensive part, which is only active while the item is visible.
class BaseScrollItemView : public Engine::Component {
public:
  Ref<Engine::Object> PnlShowHide;
  FIELDS(PnlShowHide)
  void Show(bool state) {
    if (PnlShowHide) PnlShowHide->SetActive(state);
  }
};

// The content of a scroll view with many items. Loads only items that are visible or nearly visible: it activates the
// expensive part of a BaseScrollItemView, or loads the dynamic content of a PanelItem. Call Init after adding items.
class UiScrollView final : public Engine::Component {
public:
  struct Item {
    Ref<Engine::Object> Object;
    bool IsVisible = false;
  };

  // How far outside the view an item can be and still count as visible, as a multiple of its own size.
  int OverscanItems = 0;
  FIELDS(OverscanItems)
  ::Event<> OnLayoutFinished;

  void AddItem(Engine::Object& item, bool asFirstSibling = false);
  void RemoveItem(Engine::Object& item);
  void Init();     // Scrolls to the start of the list and loads the items that are visible there.
  void Refresh();  // Like Init, but also reloads items that are already loaded.
  void ReleaseAll();

  const std::vector<Item>& ContentChildren() const { return items; }
  Ref<Engine::ScrollView> ScrollRect;  // The surrounding scroll view.

  void Created() override;
  void Frame() override;
  void LateFrame() override;

private:
  void Layout();
  bool IsItemVisible(const Engine::Object& item) const;
  void UpdateBars() const;

  std::vector<Item> items;
  bool layoutDirty = false;
};

// Makes its object wide enough for all of its children, including the gaps between them.
class HorizontalCustomContentSizeFitter final : public Engine::Component {
public:
  void Recalculate();
  void Frame() override { Recalculate(); }
};

// A scrollable strip that snaps to its items: it always comes to rest with an item in the centre. Items can be scaled
// depending on their distance from the centre.
class ScrollRectSnap final : public Engine::Component, public Engine::DragTarget {
public:
  RequiredRef<Engine::Rectangle> Center;
  RequiredRef<Engine::Rectangle> Container;  // The strip. Its children are the items.
  float SnapSpeed = 10;
  // Maps an item's distance from the centre, in world units, to its scale. Without keys, items aren't scaled.
  Engine::Curve ScaleCurve;
  FIELDS(Center, Container, SnapSpeed, ScaleCurve)

  void Init();  // Call this again after adding or removing items.
  void CenterToItem(Ref<Engine::Object> item, std::function<void()> onFinish = {});
  void StartDragging() { isDragged = true; }
  void StopDragging() { isDragged = false; }

  void Started() override { Init(); }
  void Frame() override;
  void OnBeginDrag(const Engine::PointerEvent&) override { StartDragging(); }
  void OnEndDrag(const Engine::PointerEvent&) override { StopDragging(); }

private:
  float DistanceTo(const Engine::Object& item) const;
  void Glide(float distance);

  std::vector<Ref<Engine::Object>> items;
  Ref<Engine::Object> targetItem;
  std::function<void()> finishAction;
  bool isDragged = false;
};

}  // namespace App::Ui
