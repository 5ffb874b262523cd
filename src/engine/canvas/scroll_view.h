#pragma once

#include "base/event.h"
#include "engine/canvas/pointer.h"
#include "engine/canvas/rectangle.h"

namespace Engine {

// Shows part of its content, which the player can scroll. The content keeps moving after the finger is lifted, and
// springs back if it is pulled beyond its ends.
class ScrollView final : public Component, public DragTarget {
public:
  Event<> Scrolled;
  RequiredRef<Rectangle> Content;
  Ref<Rectangle> Viewport;       // The area in which the content is visible. Null for the whole view.
  Ref<Rectangle> HorizontalBar;  // Each bar's child "Handle" shows which part of the content is visible.
  Ref<Rectangle> VerticalBar;
  bool Horizontal = false;
  bool Vertical = true;
  bool Inertia = true;
  // Turn this off if another component handles the mouse wheel and decides where the content stops.
  bool IsBounded = true;
  bool IsCentered = false;  // Centres content that fits into the viewport, instead of aligning it with the start.
  // When a touch stops a moving list, further taps are ignored for up to this many seconds. Use a longer time where an
  // accidental tap would do harm.
  float TapDebounce = 0.4f;
  Vector2 Velocity;  // In canvas units per second.

  // The scroll position: (0, 1) is the upper left corner, where a list starts, and (1, 0) is the lower right corner.
  Vector2 NormalizedPosition();
  void SetNormalizedPosition(Vector2 newPosition);
  void SetHorizontalPosition(float x) { SetNormalizedPosition({x, NormalizedPosition().y}); }
  void SetVerticalPosition(float y) { SetNormalizedPosition({NormalizedPosition().x, y}); }
  void Show(const Rectangle& item);  // Scrolls to the item, unless its centre is already visible.
  float Stop();                      // Stops the content. Returns how fast it was moving a moment ago.
  bool ContainsPixel(Vector2 pixel) const;

  FIELDS(Content, Viewport, HorizontalBar, VerticalBar, Horizontal, Vertical, Inertia, IsBounded, IsCentered,
         TapDebounce)

  // Other components can call these functions to forward a drag to the list.
  void OnBeginDrag(const PointerEvent& event) override;
  void OnDrag(const PointerEvent& event) override;
  void OnEndDrag(const PointerEvent& event) override;
  void LateFrame() override;
  void Disabled() override;

private:
  Rectangle& ViewportRectangle() const;  // The viewport, or the whole view if it has none.
  Rect ContentArea() const;              // The content's rectangle, in the coordinates of the viewport.
  Vector2 Overshoot() const;             // How far the content has to move to get back within its limits.
  void MoveBy(Vector2 distance);
  void MoveFreely(float step);
  void ScrollByWheel();
  void UpdateBars();

  Vector2 contentStart;
  Vector2 pressPoint;
  Vector2 lastPosition;
  float recentSpeed = 0;  // How fast the content was moving on its own a moment ago.
  bool isDragged = false;
};

}  // namespace Engine
