#include "engine/host/touch_checks.h"

#include <fmt/format.h>

#include <algorithm>
#include <optional>

#include "engine/canvas/button.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/event_system.h"
#include "engine/canvas/label.h"
#include "engine/canvas/scroll_view.h"
#include "engine/core/input.h"
#include "engine/core/world.h"
#include "engine/system/device.h"

namespace Engine {
namespace {

struct TouchPoint {
  std::string Name;
  Vector2 Pixel;
};

class ButtonTouchCheck {
public:
  explicit ButtonTouchCheck(const Object& button)
      : button(button), camera(button.FindInParents<Canvas>()->ViewCamera()) {}

  std::vector<std::string> FindProblems() {
    if (!camera || IsHidden()) return {};
    Ref<Rectangle> buttonArea = button.Get<Rectangle>();
    if (!buttonArea || IsBackground(*buttonArea)) return {};
    AddTouchPoint("centre", *buttonArea, {0.5f, 0.5f});
    AddTouchPoint("upper left", *buttonArea, {0.2f, 0.8f});
    AddTouchPoint("upper right", *buttonArea, {0.8f, 0.8f});
    AddTouchPoint("lower left", *buttonArea, {0.2f, 0.2f});
    AddTouchPoint("lower right", *buttonArea, {0.8f, 0.2f});
    AddVisibleParts(button);

    std::vector<std::string> problems;
    // If another window covers all touch points, players aren't meant to press the button right now.
    bool isBehindWindow = !touchPoints.empty();
    for (const TouchPoint& point : touchPoints) {
      Ref<Object> hit = Canvas::Pick(point.Pixel).Object, pressed = EventSystem::PressedAt(point.Pixel);
      bool isOtherWindow = hit && WindowOf(*hit) != WindowOf(button);
      isBehindWindow &= isOtherWindow;
      // A smaller button inside this one may receive the touch instead.
      if (pressed && (pressed == &button || pressed->IsDescendantOf(button))) continue;
      if (!isOtherWindow)
        problems.push_back(fmt::format("{} at {} ({:.0f} {:.0f}): {}", button.Path(), point.Name, point.Pixel.x,
                                       float(Screen.Height) - point.Pixel.y, hit ? hit->Path() : "nothing is touched"));
    }
    if (!isBehindWindow) CheckBelowButton(*buttonArea, problems);
    return isBehindWindow ? std::vector<std::string>() : problems;
  }

private:
  // Reports a problem if a touch just below the button reaches the background, because it would close the window when
  // the player meant to press the button.
  void CheckBelowButton(const Rectangle& buttonArea, std::vector<std::string>& problems) {
    touchPoints.clear();
    AddTouchPoint("just below", buttonArea, {0.5f, 0});
    if (touchPoints.empty()) return;
    // Players aiming for the button can easily miss it by this much.
    Vector2 pixelBelow = touchPoints[0].Pixel - Vector2(0, EventSystem::TapTolerance() * 0.8f);
    Ref<Object> pressed = EventSystem::PressedAt(pixelBelow);
    Ref<Rectangle> area = pressed ? pressed->Get<Rectangle>() : nullptr;
    if (area && WindowOf(*pressed) == WindowOf(button) && IsBackground(*area))
      problems.push_back(fmt::format("{} just below ({:.0f} {:.0f}): {}", button.Path(), pixelBelow.x,
                                     float(Screen.Height) - pixelBelow.y, pressed->Path()));
  }

  // A disabled canvas is invisible and can't be touched.
  bool IsHidden() const {
    for (Ref<Object> parent = button.FindInParents<Canvas>()->Owner(); parent; parent = parent->Parent()) {
      Ref<Canvas> canvas = parent->Get<Canvas>();
      if (canvas && !canvas->IsEnabled()) return true;
    }
    return false;
  }

  // Returns whether a button is larger than the screen. Such a button is behind all others, for example to close a
  // window when the background is tapped.
  bool IsBackground(const Rectangle& buttonArea) const {
    auto corners = buttonArea.Corners();
    Vector2 size = camera->ToScreen(corners[2]) - camera->ToScreen(corners[0]);
    return size.x > float(Screen.Width) && size.y > float(Screen.Height);
  }

  // Objects with the same sorting canvas are drawn together, so the sorting canvas identifies the window.
  static Canvas* WindowOf(const Object& object) {
    Ref<Canvas> canvas = object.FindInParents<Canvas>();
    return canvas ? canvas->SortingCanvas().Get() : nullptr;
  }

  void AddTouchPoint(std::string name, const Rectangle& rect, Vector2 relativePosition) {
    Rect area = rect.Area();
    Vector3 point =
        rect.Owner()->ToWorld({area.x + area.width * relativePosition.x, area.y + area.height * relativePosition.y, 0});
    Vector2 pixel = camera->ToScreen(point);
    if (!Rect(0, 0, float(Screen.Width), float(Screen.Height)).Contains(pixel)) return;
    for (Ref<ClipMask> mask = rect.Owner()->FindInParents<ClipMask>(); mask;) {
      Ref<Rectangle> visibleArea = mask->Get<Rectangle>();
      if (visibleArea && !visibleArea->Area().Contains(mask->Owner()->ToLocal(point).xy())) return;
      Ref<Object> parentObject = mask->Owner()->Parent();
      mask = parentObject ? parentObject->FindInParents<ClipMask>() : nullptr;
    }
    touchPoints.push_back({std::move(name), pixel});
  }

  // Adds the labels and images on the button, because players also touch it there.
  void AddVisibleParts(const Object& object) {
    for (const Ref<Object>& child : object.Children()) {
      if (!child->IsActive() || child->Get<PressTarget>() || child->Get<IgnoreTouches>()) continue;
      Ref<Graphic> graphic = child->Get<Graphic>();
      auto* label = graphic ? Cast<Label>(graphic.Get()) : nullptr;
      bool isVisible = graphic && graphic->IsEnabledInScene() && graphic->Color.a > 0.2f;
      bool isEmpty = label && label->Text().empty();
      Ref<Rectangle> rect = child->Get<Rectangle>();
      if (isVisible && !isEmpty && rect) AddTouchPoint(child->Name, *rect, {0.5f, 0.5f});
      AddVisibleParts(*child);
    }
  }

  const Object& button;
  Ref<Camera> camera;
  std::vector<TouchPoint> touchPoints;
};

// A list on the screen. All positions and distances are in pixels.
class VisibleList {
public:
  explicit VisibleList(ScrollView& list) : list(list), camera(list.Owner()->FindInParents<Canvas>()->ViewCamera()) {}

  // A finger movement that scrolls the list, and how far the list can scroll in that direction.
  struct Swipe {
    Vector2 From, To;
    float ScrollableDistance;
  };
  std::optional<Swipe> FindSwipe() const {
    if (!camera || !list.Content) return std::nullopt;
    Rect window = ScreenRect(list.Viewport ? *list.Viewport : *list.Get<Rectangle>()),
         content = ScreenRect(*list.Content);
    window = Rect::Between(
        Vector2(std::max(window.x, 0.f), std::max(window.y, 0.f)),
        Vector2(std::min(window.Max().x, float(Screen.Width)), std::min(window.Max().y, float(Screen.Height))));
    struct HiddenSide {
      Vector2 Direction;  // Which way the finger has to move to reveal this side.
      float HiddenLength;
    };
    for (auto [direction, hiddenLength] : {HiddenSide{{0, 1}, list.Vertical ? window.y - content.y : 0},
                                           HiddenSide{{0, -1}, list.Vertical ? content.Max().y - window.Max().y : 0},
                                           HiddenSide{{-1, 0}, list.Horizontal ? content.Max().x - window.Max().x : 0},
                                           HiddenSide{{1, 0}, list.Horizontal ? window.x - content.x : 0}}) {
      constexpr float minHiddenLength = 40;
      if (hiddenLength < minHiddenLength) continue;
      if (std::optional<Vector2> start = FindSwipeStart(window, direction))
        return Swipe{*start, *start + direction * SwipeLength, hiddenLength};
    }
    return std::nullopt;
  }

  Vector2 ScrollPosition() const { return ScreenRect(*list.Content).Min(); }

private:
  // Returns a point in `window` where the list itself receives touches, with enough room to swipe in this direction.
  std::optional<Vector2> FindSwipeStart(const Rect& window, Vector2 direction) const {
    bool isForward = direction.x + direction.y > 0;
    for (float crossPosition : {0.5f, 0.3f, 0.7f, 0.1f, 0.9f}) {
      for (float distance : {0.15f, 0.3f, 0.5f}) {
        float mainPosition = isForward ? distance : 1 - distance;
        Vector2 relativeStart =
            direction.x == 0 ? Vector2(crossPosition, mainPosition) : Vector2(mainPosition, crossPosition);
        Vector2 start(window.x + window.width * relativeStart.x, window.y + window.height * relativeStart.y);
        Ref<Object> hit = Canvas::Pick(start).Object;
        if (hit && hit->FindInParents<ScrollView>() == &list) return start;
      }
    }
    return std::nullopt;
  }

  static constexpr float SwipeLength = 280;

  Rect ScreenRect(const Rectangle& rect) const {
    auto corners = rect.Corners();
    return Rect::Between(camera->ToScreen(corners[0]), camera->ToScreen(corners[2]));
  }

  ScrollView& list;
  Ref<Camera> camera;
};

}  // namespace

std::vector<std::string> FindDeadTouchAreas() {
  std::vector<std::string> problems;
  auto check = [&](const Component& target) {
    if (!target.Owner()->FindInParents<Canvas>()) return;
    for (std::string& line : ButtonTouchCheck(*target.Owner()).FindProblems()) problems.push_back(std::move(line));
  };
  World& world = World::Current();
  for (const Ref<Button>& button : world.GetAll<Button>()) {
    if (button->IsEnabledInScene() && button->IsInteractable()) check(*button);
  }
  for (const Ref<Toggle>& toggle : world.GetAll<Toggle>()) {
    if (toggle->IsInteractable) check(*toggle);
  }
  return problems;
}

std::vector<std::string> FindStuckLists(const std::function<void(Vector2 from, Vector2 to)>& swipe,
                                        const std::function<void()>& nextFrame) {
  std::vector<std::string> problems;
  for (const Ref<ScrollView>& list : World::Current().GetAll<ScrollView>()) {
    if (!list || !list->IsEnabledInScene() || !list->Owner()->FindInParents<Canvas>()) continue;
    VisibleList visibleList(*list);
    std::optional<VisibleList::Swipe> swipePath = visibleList.FindSwipe();
    if (!swipePath) continue;
    Vector2 originalPosition = list->NormalizedPosition(), startPosition = visibleList.ScrollPosition();
    swipe(swipePath->From, swipePath->To);
    if (!list) continue;
    constexpr float tolerance = 2;  // In pixels.
    float movedDistance = (visibleList.ScrollPosition() - startPosition).Length();
    // The list ignores the first few pixels of the movement, because they could still belong to a tap.
    float draggedDistance = (swipePath->To - swipePath->From).Length() - float(EventSystem::Current()->DragDistance());
    float expectedDistance = std::min(swipePath->ScrollableDistance, draggedDistance);
    if (movedDistance < expectedDistance - tolerance)
      problems.push_back(
          fmt::format("{} moves by {:.0f} of {:.0f} pixels", list->Owner()->Path(), movedDistance, expectedDistance));
    Vector2 position = list->NormalizedPosition();
    bool isWithinEnds = position.x >= 0 && position.x <= 1 && position.y >= 0 && position.y <= 1;
    // A touch has to stop the list. Skip this check if the list was pulled beyond its ends, because it may still be
    // moving back.
    if (isWithinEnds) {
      Input.Press(0, swipePath->From);
      nextFrame();
      Vector2 heldPosition = visibleList.ScrollPosition();
      for (int i = 0; i < 3 && list; i++) nextFrame();
      Input.Cancel(0);
      nextFrame();
      if (!list) continue;
      if (float distance = (visibleList.ScrollPosition() - heldPosition).Length(); distance > tolerance)
        problems.push_back(
            fmt::format("{} keeps rolling by {:.0f} pixels under a finger", list->Owner()->Path(), distance));
    }
    list->SetNormalizedPosition(originalPosition);
  }
  return problems;
}

}  // namespace Engine
