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

constexpr float inertiaDecay = 0.135f;  // The fraction of the speed that is left after a second.
constexpr float springRate = 12;        // How fast the content springs back.
constexpr float snapDistance = 0.5f;    // Content closer than this to its limit snaps to it.
constexpr float minVelocity = 5;        // Content slower than this stops.
constexpr float wheelStep = 120;

// Returns how far the content moves beyond its end when a finger pulls it by `overshoot`. The further the pull, the
// greater the resistance.
float RubberBand(float overshoot, float viewportSize) {
  if (viewportSize <= 0) return 0;
  float pull = std::abs(overshoot) * 0.55f / viewportSize;
  return std::copysign((1 - 1 / (pull + 1)) * viewportSize, overshoot);
}

// Returns how far the content has to move on one axis to cover the viewport. `align` is where to place content that is
// smaller than the viewport, from 0 (at its lower limit) to 1 (at its upper limit).
float DistanceToLimit(float contentMin, float contentMax, float viewportMin, float viewportMax, float align) {
  float freeSpace = viewportMax - viewportMin - (contentMax - contentMin);
  if (freeSpace >= 0) return viewportMin + freeSpace * align - contentMin;
  if (contentMax < viewportMax) return viewportMax - contentMax;
  return std::min(viewportMin - contentMin, 0.0f);
}

}  // namespace

Rectangle& ScrollView::ViewportRectangle() const { return Viewport ? *Viewport : *Get<Rectangle>(); }

Rect ScrollView::ContentArea() const {
  Rect area = Content->Area();
  Vector3 scale = Content->Owner()->LocalScale();
  Vector2 position = Content->Owner()->LocalPosition().xy();
  return {position.x + area.x * scale.x, position.y + area.y * scale.y, area.width * scale.x, area.height * scale.y};
}

Vector2 ScrollView::Overshoot() const {
  if (!IsBounded) return {};
  Rect viewport = ViewportRectangle().Area(), content = ContentArea();
  float left = IsCentered ? 0.5f : 0, top = IsCentered ? 0.5f : 1;
  return {Horizontal ? DistanceToLimit(content.x, content.Max().x, viewport.x, viewport.Max().x, left) : 0,
          Vertical ? DistanceToLimit(content.y, content.Max().y, viewport.y, viewport.Max().y, top) : 0};
}

Vector2 ScrollView::NormalizedPosition() {
  Layout::UpdateDirty();
  Rect viewport = ViewportRectangle().Area(), content = ContentArea();
  Vector2 hiddenSize = content.Size() - viewport.Size();
  // Content that needs no scrolling counts as being at its start: on the left (0) and at the top (1).
  return {hiddenSize.x > 0 ? (viewport.x - content.x) / hiddenSize.x : 0,
          hiddenSize.y > 0 ? (viewport.y - content.y) / hiddenSize.y : 1};
}

void ScrollView::SetNormalizedPosition(Vector2 newPosition) {
  Vector2 distance = NormalizedPosition() - newPosition;
  Vector2 hiddenSize = ContentArea().Size() - ViewportRectangle().Area().Size();
  MoveBy({Horizontal && hiddenSize.x > 0 ? distance.x * hiddenSize.x : 0,
          Vertical && hiddenSize.y > 0 ? distance.y * hiddenSize.y : 0});
  if (!isDragged) MoveBy(Overshoot());
  Velocity = {};
  lastPosition = Content->AnchoredPosition();  // So that the jump doesn't affect the speed of a drag.
}

void ScrollView::Show(const Rectangle& item) {
  Layout::UpdateDirty();
  Vector2 middle = ViewportRectangle().Owner()->ToLocal(item.Owner()->ToWorld(item.Area().Center())).xy();
  if (ViewportRectangle().Area().Contains(middle)) return;
  Vector2 distance = ViewportRectangle().Area().Center() - middle;
  MoveBy({Horizontal ? distance.x : 0, Vertical ? distance.y : 0});
  MoveBy(Overshoot());
  Velocity = {};
  lastPosition = Content->AnchoredPosition();  // So that the jump doesn't affect the speed of a drag.
}

float ScrollView::Stop() {
  Velocity = {};
  return std::exchange(recentSpeed, 0.f);
}

void ScrollView::MoveBy(Vector2 distance) {
  if (distance == Vector2()) return;
  Content->SetAnchoredPosition(Content->AnchoredPosition() + distance);
  Scrolled();
}

void ScrollView::OnBeginDrag(const PointerEvent& event) {
  std::optional<Vector2> point = Canvas::ToLocal(ViewportRectangle(), event.Position, event.PressCamera);
  if (!IsEnabledInScene() || !point) return;
  isDragged = true;
  pressPoint = *point;
  contentStart = Content->AnchoredPosition();
}

void ScrollView::OnDrag(const PointerEvent& event) {
  std::optional<Vector2> point = Canvas::ToLocal(ViewportRectangle(), event.Position, event.PressCamera);
  if (!isDragged || !point) return;
  Vector2 distance = contentStart + *point - pressPoint - Content->AnchoredPosition();
  MoveBy({Horizontal ? distance.x : 0, Vertical ? distance.y : 0});
  // Beyond its ends, the content follows the finger only partly, so move it back by the difference.
  Vector2 overshoot = Overshoot(), viewport = ViewportRectangle().Size();
  MoveBy({overshoot.x - RubberBand(overshoot.x, viewport.x), overshoot.y - RubberBand(overshoot.y, viewport.y)});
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
  if (isDragged) {
    recentSpeed = 0;
    // A moving average over about a tenth of a second. The content continues at this speed after the drag.
    Velocity = Lerp(Velocity, (Content->AnchoredPosition() - lastPosition) / step, std::min(1.0f, step * 10));
  } else {
    MoveFreely(step);
    ScrollByWheel();
  }
  lastPosition = Content->AnchoredPosition();
  UpdateBars();
}

// Lets the content slow down and stop after a drag, or spring back if it is beyond its ends.
void ScrollView::MoveFreely(float step) {
  float returnFraction = 1 - std::exp(-springRate * step), decay = std::pow(inertiaDecay, step);
  auto advanceAxis = [&](float& velocity, float overshoot) {
    if (std::abs(overshoot) > snapDistance) {
      velocity = 0;
      return overshoot * returnFraction;
    }
    velocity = std::abs(velocity) < minVelocity ? 0 : velocity * decay;
    return velocity != 0 ? velocity * step : overshoot;
  };
  Vector2 overshoot = Overshoot();
  float distanceX = advanceAxis(Velocity.x, overshoot.x), distanceY = advanceAxis(Velocity.y, overshoot.y);
  MoveBy({distanceX, distanceY});
  // `recentSpeed` decreases slowly, because players react to what they saw a moment ago. That way, a touch that is
  // meant to stop a fast list doesn't press an item, even if the list has just stopped on its own.
  recentSpeed = std::max(Vector2(distanceX, distanceY).Length() / step, recentSpeed * (1 - returnFraction));
}

void ScrollView::ScrollByWheel() {
  Vector2 wheel(Horizontal ? -Input.HorizontalWheel() : 0, Vertical ? -Input.Wheel() : 0);
  if (Horizontal && !Vertical) wheel.x += Input.Wheel();  // Most mice have only one wheel.
  // If the list isn't bounded, another component handles the wheel.
  if (IsBounded && wheel != Vector2() && ContainsPixel(Input.Pointer())) MoveBy(wheel * wheelStep);
}

bool ScrollView::ContainsPixel(Vector2 pixel) const {
  Ref<Object> over = EventSystem::Current() ? Canvas::Pick(pixel).Object : nullptr;
  return over && over->FindInParents<ScrollView>() == this;
}

void ScrollView::UpdateBars() {
  if (!HorizontalBar && !VerticalBar) return;
  Rect viewport = ViewportRectangle().Area(), content = ContentArea();
  auto updateBar = [](const Ref<Rectangle>& bar, float start, float end, bool isVertical) {
    Ref<Object> handle = bar ? bar->Owner()->Find("Handle") : nullptr;
    Ref<Rectangle> handleRect = handle ? handle->Get<Rectangle>() : nullptr;
    if (!handleRect) return;
    start = std::clamp(start, 0.0f, 1.0f);
    end = std::clamp(end, start, 1.0f);
    if (isVertical) handleRect->SetAnchors({0, start}, {1, end});
    else handleRect->SetAnchors({start, 0}, {end, 1});
  };
  if (content.width > 0)
    updateBar(HorizontalBar, (viewport.x - content.x) / content.width, (viewport.Max().x - content.x) / content.width,
              /*isVertical*/ false);
  if (content.height > 0)
    updateBar(VerticalBar, (viewport.y - content.y) / content.height, (viewport.Max().y - content.y) / content.height,
              /*isVertical*/ true);
}

}  // namespace Engine
