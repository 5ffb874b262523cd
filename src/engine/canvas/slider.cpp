/*
 * Turns a press or drag into a fraction of the bar's width and then into a value, which goes
 * through SetValue like a change made by code, so both redraw and notify alike.
 */
#include "engine/canvas/slider.h"

#include <algorithm>
#include <cmath>

#include "engine/canvas/canvas.h"

namespace Engine {

void Slider::SetValue(float newValue) {
  // std::clamp needs ordered bounds. If Max is below Min, the result is Min.
  newValue = std::clamp(IsInteger ? std::round(newValue) : newValue, Min, std::max(Min, Max));
  if (newValue == value) return;
  value = newValue;
  UpdateLook();
  Changed(value);
}

void Slider::MoveToPointer(const PointerEvent& event) {
  Ref<Rectangle> rect = Get<Rectangle>();
  std::optional<Vector2> point = Canvas::ToLocal(*rect, event.Position, event.PressCamera);
  if (IsEnabledInScene() && IsInteractable && point)
    SetValue(Lerp(Min, Max, std::clamp(rect->ToNormalized(*point).x, 0.0f, 1.0f)));
}

void Slider::UpdateLook() {
  // With Min 10, Max 30 and value 15, this is 0.25. An empty range gives 0 instead of a division
  // by zero.
  float fraction = Max > Min ? (value - Min) / (Max - Min) : 0;
  if (Fill) Fill->SetFill(fraction);
  if (Handle) {
    Handle->SetAnchors({fraction, Handle->AnchorMin().y}, {fraction, Handle->AnchorMax().y});
    Handle->SetAnchoredPosition({0, Handle->AnchoredPosition().y});
  }
}

}  // namespace Engine
