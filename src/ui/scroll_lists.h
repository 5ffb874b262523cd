#pragma once

#include <vector>

#include "base/event.h"
#include "engine/canvas/scroll_view.h"
#include "engine/core/curve.h"
#include "engine/core/object.h"

// Lists and strips of screens that a finger pushes along.
namespace App::Ui {

// An item of a UiScrollView whose heavy part is only there while somebody can see it.
class BaseScrollItemView : public Engine::Component {
public:
  Ref<Engine::Object> PnlShowHide;
  FIELDS(PnlShowHide)
  void Show(bool state) {
    if (PnlShowHide) PnlShowHide->SetActive(state);
  }
};

// The content of a scroll view with many items. Only those that can be seen, or nearly, are filled: BaseScrollItemViews
// show themselves, PanelItems load what they tell. Whoever has added items calls Init.
class UiScrollView final : public Engine::Component {
public:
  struct Item {
    Ref<Engine::Object> Object;
    bool IsVisible = false;
  };

  int OverscanItems = 0;  // So many of its own sizes may one lie outside and still count as visible.
  FIELDS(OverscanItems)
  ::Event<> OnLayoutFinished;

  void AddItem(Engine::Object& item, bool asFirstSibling = false);
  void RemoveItem(Engine::Object& item);
  void Init();     // From the start of the list.
  void Refresh();  // All items anew.
  void ReleaseAll();

  const std::vector<Item>& ContentChildren() const { return items; }
  Ref<Engine::ScrollView> ScrollRect;  // Found above.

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

// As wide as its children reach.
class HorizontalCustomContentSizeFitter final : public Engine::Component {
public:
  void Recalculate();
  void Frame() override { Recalculate(); }
};

// A strip that always comes to rest with an item in its centre. Items may be larger the nearer they are.
class ScrollRectSnap final : public Engine::Component, public Engine::DragTarget {
public:
  RequiredRef<Engine::Rectangle> Center;
  RequiredRef<Engine::Rectangle> Container;  // Its children are the items.
  float SnapSpeed = 10;
  Engine::Curve ScaleCurve;  // From an item's distance in the world to its scale. Without keys all stay as they are.
  FIELDS(Center, Container, SnapSpeed, ScaleCurve)

  void Init();  // Again when items have come or gone.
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
