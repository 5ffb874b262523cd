#pragma once

#include "base/event.h"
#include "engine/canvas/pointer.h"
#include "engine/canvas/rectangle.h"

namespace Engine {

// A window on something larger, which a finger pushes along. It rolls on when the finger lets go, and springs back
// from beyond its ends.
class ScrollView final : public Component, public DragTarget {
public:
  Event<> Scrolled;
  RequiredRef<Rectangle> Content;
  Ref<Rectangle> Viewport;       // Through which the content is seen; without one it's the view's own rectangle.
  Ref<Rectangle> HorizontalBar;  // Bars have a child "Handle", which shows the part that is seen.
  Ref<Rectangle> VerticalBar;
  bool Horizontal = false;
  bool Vertical = true;
  bool Inertia = true;
  bool IsBounded = true;     // Else something other than the view says where it comes to rest, and hears the wheel.
  float TapDebounce = 0.4f;  // Seconds after a finger has stopped it; longer where one tap gives something away.
  Vector2 Velocity;          // In units of the canvas a second.

  // From 0 to 1; the start of a list is (0, 1): the left and the top.
  Vector2 NormalizedPosition();
  void SetNormalizedPosition(Vector2 to);
  void SetHorizontalPosition(float to) { SetNormalizedPosition({to, NormalizedPosition().y}); }
  void SetVerticalPosition(float to) { SetNormalizedPosition({NormalizedPosition().x, to}); }
  void Show(const Rectangle& item);  // Moves only when its middle isn't seen.
  float Stop();                      // Says how fast it rolled, or sprang back.
  bool ContainsPixel(Vector2 pixel) const;

  FIELDS(Content, Viewport, HorizontalBar, VerticalBar, Horizontal, Vertical, Inertia, IsBounded, TapDebounce)

  void OnBeginDrag(const PointerEvent& event) override;  // Also from code that got a drag which isn't for it.
  void OnDrag(const PointerEvent& event) override;
  void OnEndDrag(const PointerEvent& event) override;
  void LateFrame() override;
  void Disabled() override;

private:
  Rectangle& Window() const;
  Rect ContentArea() const;   // As the viewport sees it.
  Vector2 Overshoot() const;  // What would bring the content back to where it belongs.
  void MoveBy(Vector2 distance);
  void UpdateBars();

  Vector2 contentStart;
  Vector2 pressPoint;
  Vector2 lastPosition;
  float speed = 0;  // While no finger moves it.
  bool isDragged = false;
};

}  // namespace Engine
