#include "engine/canvas/scroll_view.h"

#include <algorithm>
#include <cmath>

#include "engine/canvas/canvas.h"
#include "engine/canvas/event_system.h"
#include "engine/canvas/layout.h"
#include "engine/core/frame_time.h"
#include "engine/core/input.h"
#include "engine/core/object.h"

namespace Engine {
namespace {

constexpr float inertiaDecay = 0.135f;  // The part of the speed that is left after a second.
constexpr float spring = 12;            // How fast the content springs back.
constexpr float snapDistance = 0.5f;    // If the content is nearer to its limit, it moves there at once.
constexpr float minVelocity = 5;        // Slower content stops.
constexpr float wheelStep = 120;

// Returns how far the content follows a finger that pulls it beyond its end. The further it is, the less it follows.
float RubberBand(float beyond, float window) {
  return window > 0 ? std::copysign((1 - 1 / (std::abs(beyond) * 0.55f / window + 1)) * window, beyond) : 0;
}

// Returns how far [min, max] has to move on one axis to cover the window. If it is smaller than the window, it is moved
// to the start.
float DistanceBack(float min, float max, float windowMin, float windowMax, bool startsAtMax) {
  if (max - min <= windowMax - windowMin) return startsAtMax ? windowMax - max : windowMin - min;
  if (max < windowMax) return windowMax - max;
  return std::min(windowMin - min, 0.0f);
}

}  // namespace

Rectangle& ScrollView::Window() const { return Viewport ? *Viewport : *Get<Rectangle>(); }

Rect ScrollView::ContentArea() const {
  Rect area = Content->Area();
  Vector3 scale = Content->Owner()->LocalScale();
  Vector2 at = Content->Owner()->LocalPosition().xy();
  return {at.x + area.x * scale.x, at.y + area.y * scale.y, area.width * scale.x, area.height * scale.y};
}

Vector2 ScrollView::Overshoot() const {
  if (!IsBounded) return {};
  Rect window = Window().Area(), content = ContentArea();
  return {Horizontal ? DistanceBack(content.x, content.Max().x, window.x, window.Max().x, false) : 0,
          Vertical ? DistanceBack(content.y, content.Max().y, window.y, window.Max().y, true) : 0};
}

Vector2 ScrollView::NormalizedPosition() {
  Layout::Run();
  Rect window = Window().Area(), content = ContentArea();
  Vector2 hidden = content.Size() - window.Size();
  return {hidden.x > 0 ? (window.x - content.x) / hidden.x : 0, hidden.y > 0 ? (window.y - content.y) / hidden.y : 1};
}

void ScrollView::SetNormalizedPosition(Vector2 newPosition) {
  Vector2 distance = NormalizedPosition() - newPosition;
  Vector2 hidden = ContentArea().Size() - Window().Area().Size();
  MoveBy(
      {Horizontal && hidden.x > 0 ? distance.x * hidden.x : 0, Vertical && hidden.y > 0 ? distance.y * hidden.y : 0});
  if (!isDragged) MoveBy(Overshoot());
  Velocity = {};
  lastPosition = Content->AnchoredPosition();
}

void ScrollView::Show(const Rectangle& item) {
  Layout::Run();
  Vector2 middle = Window().Owner()->ToLocal(item.Owner()->ToWorld(item.Area().Center())).xy();
  if (Window().Area().Contains(middle)) return;
  Vector2 distance = Window().Area().Center() - middle;
  MoveBy({Horizontal ? distance.x : 0, Vertical ? distance.y : 0});
  MoveBy(Overshoot());
  Velocity = {};
  lastPosition = Content->AnchoredPosition();
}

float ScrollView::Stop() {
  Velocity = {};
  return std::exchange(speed, 0.f);
}

void ScrollView::MoveBy(Vector2 distance) {
  if (distance == Vector2()) return;
  Content->SetAnchoredPosition(Content->AnchoredPosition() + distance);
  Scrolled();
}

void ScrollView::OnBeginDrag(const PointerEvent& event) {
  std::optional<Vector2> point = Canvas::ToLocal(Window(), event.Position, event.PressCamera);
  if (!IsEnabledInScene() || !point) return;
  isDragged = true;
  pressPoint = *point;
  contentStart = Content->AnchoredPosition();
}

void ScrollView::OnDrag(const PointerEvent& event) {
  std::optional<Vector2> point = Canvas::ToLocal(Window(), event.Position, event.PressCamera);
  if (!isDragged || !point) return;
  Vector2 distance = contentStart + *point - pressPoint - Content->AnchoredPosition();
  MoveBy({Horizontal ? distance.x : 0, Vertical ? distance.y : 0});
  Vector2 overshoot = Overshoot(), window = Window().Size();
  MoveBy({overshoot.x - RubberBand(overshoot.x, window.x), overshoot.y - RubberBand(overshoot.y, window.y)});
}

void ScrollView::OnEndDrag(const PointerEvent&) {
  isDragged = false;
  if (!Inertia) Velocity = {};
}

void ScrollView::Disabled() {
  isDragged = false;
  Stop();
}

void ScrollView::LateFrame() {
  float step = Time.UnscaledStep;
  if (!Content || step <= 0) return;
  Vector2 position = Content->AnchoredPosition();
  if (isDragged) {
    speed = 0;
    Velocity = Lerp(Velocity, (position - lastPosition) / step, std::min(1.0f, step * 10));
  } else {
    Vector2 overshoot = Overshoot();
    float returnPart = 1 - std::exp(-spring * step), decay = std::pow(inertiaDecay, step);
    auto advance = [&](float& velocity, float distance) {
      if (std::abs(distance) > snapDistance) {
        velocity = 0;
        return distance * returnPart;
      }
      velocity = std::abs(velocity) < minVelocity ? 0 : velocity * decay;
      return velocity != 0 ? velocity * step : distance;
    };
    float x = advance(Velocity.x, overshoot.x), y = advance(Velocity.y, overshoot.y);
    MoveBy({x, y});
    // `speed` decreases slowly, because players react to what they saw a moment ago. So a touch that is meant to stop a
    // fast list doesn't press an item, even if the list has just stopped by itself.
    speed = std::max(Vector2(x, y).Length() / step, speed * (1 - returnPart));
    Vector2 wheel(Horizontal ? -Input.HorizontalWheel() : 0, Vertical ? -Input.Wheel() : 0);
    if (Horizontal && !Vertical) wheel.x += Input.Wheel();  // Most mice have only one wheel.
    if (IsBounded && wheel != Vector2() && ContainsPixel(Input.Pointer())) MoveBy(wheel * wheelStep);
  }
  lastPosition = Content->AnchoredPosition();
  UpdateBars();
}

bool ScrollView::ContainsPixel(Vector2 pixel) const {
  Ref<Object> over = EventSystem::Current() ? Canvas::Pick(pixel).Object : nullptr;
  return over && over->FindInParents<ScrollView>() == this;
}

void ScrollView::UpdateBars() {
  if (!HorizontalBar && !VerticalBar) return;
  Rect window = Window().Area(), content = ContentArea();
  auto show = [](const Ref<Rectangle>& bar, float from, float to, bool isUpright) {
    Ref<Object> handle = bar ? bar->Owner()->Find("Handle") : nullptr;
    Ref<Rectangle> rect = handle ? handle->Get<Rectangle>() : nullptr;
    if (!rect) return;
    from = std::clamp(from, 0.0f, 1.0f);
    to = std::clamp(to, from, 1.0f);
    if (isUpright) rect->SetAnchors({0, from}, {1, to});
    else rect->SetAnchors({from, 0}, {to, 1});
  };
  if (content.width > 0)
    show(HorizontalBar, (window.x - content.x) / content.width, (window.Max().x - content.x) / content.width, false);
  if (content.height > 0)
    show(VerticalBar, (window.y - content.y) / content.height, (window.Max().y - content.y) / content.height, true);
}

}  // namespace Engine
