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

  std::vector<std::string> Try() {
    if (!camera || IsHidden()) return {};
    Ref<Rectangle> whole = button.Get<Rectangle>();
    if (!whole || IsBackground(*whole)) return {};
    Add("centre", *whole, {0.5f, 0.5f});
    Add("upper left", *whole, {0.2f, 0.8f});
    Add("upper right", *whole, {0.8f, 0.8f});
    Add("lower left", *whole, {0.2f, 0.2f});
    Add("lower right", *whole, {0.8f, 0.2f});
    AddParts(button);

    std::vector<std::string> dead;
    bool isBehind = !touchPoints.empty();
    for (const TouchPoint& spot : touchPoints) {
      Ref<Object> taker = Canvas::Pick(spot.Pixel).Object, pressed = EventSystem::PressedAt(spot.Pixel);
      bool isOtherWindow = taker && WindowOf(*taker) != WindowOf(button);
      isBehind &= isOtherWindow;
      // A button on it may have a touch for itself.
      if (pressed && (pressed == &button || pressed->IsDescendantOf(button))) continue;
      if (!isOtherWindow)
        dead.push_back(fmt::format("{} at {} ({:.0f} {:.0f}): {}", button.Path(), spot.Name, spot.Pixel.x,
                                   float(Screen.Height) - spot.Pixel.y, taker ? taker->Path() : "nothing is touched"));
    }
    if (!isBehind) CheckBelowButton(*whole, dead);
    return isBehind ? std::vector<std::string>() : dead;
  }

private:
  // Who hits a millimetre too low hasn't meant to leave the window.
  void CheckBelowButton(const Rectangle& whole, std::vector<std::string>& dead) {
    touchPoints.clear();
    Add("just below", whole, {0.5f, 0});
    if (touchPoints.empty()) return;
    Vector2 below = touchPoints[0].Pixel - Vector2(0, EventSystem::TapTolerance() * 0.8f);
    Ref<Object> pressed = EventSystem::PressedAt(below);
    Ref<Rectangle> area = pressed ? pressed->Get<Rectangle>() : nullptr;
    if (area && WindowOf(*pressed) == WindowOf(button) && IsBackground(*area))
      dead.push_back(fmt::format("{} just below ({:.0f} {:.0f}): {}", button.Path(), below.x,
                                 float(Screen.Height) - below.y, pressed->Path()));
  }

  // A canvas that is switched off neither shows nor hears what lies on it.
  bool IsHidden() const {
    for (Ref<Object> above = button.FindInParents<Canvas>()->Owner(); above; above = above->Parent()) {
      Ref<Canvas> canvas = above->Get<Canvas>();
      if (canvas && !canvas->IsEnabled()) return true;
    }
    return false;
  }

  // One that is larger than the screen, such as what closes a window by a tap beside it, lies behind all others.
  bool IsBackground(const Rectangle& whole) const {
    auto corners = whole.Corners();
    Vector2 size = camera->ToScreen(corners[2]) - camera->ToScreen(corners[0]);
    return size.x > float(Screen.Width) && size.y > float(Screen.Height);
  }

  // What is drawn apart lies before or behind it as a whole.
  static Canvas* WindowOf(const Object& object) {
    Ref<Canvas> canvas = object.FindInParents<Canvas>();
    return canvas ? canvas->SortingCanvas().Get() : nullptr;
  }

  void Add(std::string name, const Rectangle& rect, Vector2 part) {
    Rect area = rect.Area();
    Vector3 point = rect.Owner()->ToWorld({area.x + area.width * part.x, area.y + area.height * part.y, 0});
    Vector2 pixel = camera->ToScreen(point);
    if (!Rect(0, 0, float(Screen.Width), float(Screen.Height)).Contains(pixel)) return;
    for (Ref<ClipMask> mask = rect.Owner()->FindInParents<ClipMask>(); mask;) {
      Ref<Rectangle> seen = mask->Get<Rectangle>();
      if (seen && !seen->Area().Contains(mask->Owner()->ToLocal(point).xy())) return;
      Ref<Object> above = mask->Owner()->Parent();
      mask = above ? above->FindInParents<ClipMask>() : nullptr;
    }
    touchPoints.push_back({std::move(name), pixel});
  }

  void AddParts(const Object& from) {
    for (const Ref<Object>& child : from.Children()) {
      if (!child->IsActive() || child->Get<PressTarget>() || child->Get<IgnoreTouches>()) continue;
      Ref<Graphic> graphic = child->Get<Graphic>();
      auto* label = graphic ? Cast<Label>(graphic.Get()) : nullptr;
      if (graphic && graphic->IsEnabledInScene() && graphic->Color.a > 0.2f && child->Get<Rectangle>() &&
          !(label && label->Text().empty()))
        Add(child->Name, *child->Get<Rectangle>(), {0.5f, 0.5f});
      AddParts(*child);
    }
  }

  const Object& button;
  Ref<Camera> camera;
  std::vector<TouchPoint> touchPoints;
};

// A list as it lies on the screen, in pixels.
class VisibleList {
public:
  explicit VisibleList(ScrollView& list) : list(list), camera(list.Owner()->FindInParents<Canvas>()->ViewCamera()) {}

  // From where to where a finger can push it along, as far as there is something to see.
  struct Swipe {
    Vector2 From, To;
    float Room;
  };
  std::optional<Swipe> FindSwipe() const {
    if (!camera || !list.Content) return std::nullopt;
    Rect window = ScreenRect(list.Viewport ? *list.Viewport : *list.Get<Rectangle>()), all = ScreenRect(*list.Content);
    window = Rect::Between(
        Vector2(std::max(window.x, 0.f), std::max(window.y, 0.f)),
        Vector2(std::min(window.Max().x, float(Screen.Width)), std::min(window.Max().y, float(Screen.Height))));
    struct Side {
      Vector2 Push;  // Which way the finger goes to see what lies hidden there.
      float Hidden;
    };
    for (auto [push, hidden] : {Side{{0, 1}, list.Vertical ? window.y - all.y : 0},
                                Side{{0, -1}, list.Vertical ? all.Max().y - window.Max().y : 0},
                                Side{{-1, 0}, list.Horizontal ? all.Max().x - window.Max().x : 0},
                                Side{{1, 0}, list.Horizontal ? window.x - all.x : 0}}) {
      constexpr float worthIt = 40;
      if (hidden < worthIt) continue;
      for (float across : {0.5f, 0.3f, 0.7f, 0.1f, 0.9f}) {
        for (float along : {0.15f, 0.3f, 0.5f}) {
          Vector2 part = push.x == 0 ? Vector2(across, push.y > 0 ? along : 1 - along)
                                     : Vector2(push.x > 0 ? along : 1 - along, across);
          Vector2 from(window.x + window.width * part.x, window.y + window.height * part.y);
          Ref<Object> hit = Canvas::Pick(from).Object;
          if (hit && hit->FindInParents<ScrollView>() == &list) return Swipe{from, from + push * SwipeLength, hidden};
        }
      }
    }
    return std::nullopt;
  }

  Vector2 ScrollPosition() const { return ScreenRect(*list.Content).Min(); }

private:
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
  std::vector<std::string> dead;
  auto consider = [&](const Component& target) {
    if (!target.Owner()->FindInParents<Canvas>()) return;
    for (std::string& line : ButtonTouchCheck(*target.Owner()).Try()) dead.push_back(std::move(line));
  };
  World& world = World::Current();
  for (const Ref<Button>& button : world.GetAll<Button>()) {
    if (button->IsEnabledInScene() && button->IsInteractable()) consider(*button);
  }
  for (const Ref<Toggle>& toggle : world.GetAll<Toggle>()) {
    if (toggle->IsInteractable) consider(*toggle);
  }
  return dead;
}

std::vector<std::string> FindStuckLists(const std::function<void(Vector2 from, Vector2 to)>& swipe,
                                        const std::function<void()>& nextFrame) {
  std::vector<std::string> stuck;
  for (const Ref<ScrollView>& list : World::Current().GetAll<ScrollView>()) {
    if (!list || !list->IsEnabledInScene() || !list->Owner()->FindInParents<Canvas>()) continue;
    VisibleList seen(*list);
    std::optional<VisibleList::Swipe> way = seen.FindSwipe();
    if (!way) continue;
    Vector2 rest = list->NormalizedPosition(), before = seen.ScrollPosition();
    swipe(way->From, way->To);
    if (!list) continue;
    float moved = (seen.ScrollPosition() - before).Length();
    float wanted = std::min(way->Room, (way->To - way->From).Length() - float(EventSystem::Current()->DragDistance()));
    if (moved < wanted - 2)
      stuck.push_back(fmt::format("{} moves by {:.0f} of {:.0f} pixels", list->Owner()->Path(), moved, wanted));
    // Beyond its ends it may still come back.
    if (Vector2 at = list->NormalizedPosition(); at.x >= 0 && at.x <= 1 && at.y >= 0 && at.y <= 1) {
      Input.Press(0, way->From);
      nextFrame();
      Vector2 caught = seen.ScrollPosition();
      for (int i = 0; i < 3 && list; i++) nextFrame();
      Input.Cancel(0);
      nextFrame();
      if (!list) continue;
      if (float on = (seen.ScrollPosition() - caught).Length(); on > 2)
        stuck.push_back(fmt::format("{} rolls on by {:.0f} pixels under a finger", list->Owner()->Path(), on));
    }
    list->SetNormalizedPosition(rest);
  }
  return stuck;
}

}  // namespace Engine
