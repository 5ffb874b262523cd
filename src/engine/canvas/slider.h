#pragma once

#include "base/event.h"
#include "engine/canvas/image.h"
#include "engine/canvas/pointer.h"

namespace Engine {

// Lets the player choose a value on a bar. Fill is filled up to this value, and Handle marks its position.
class Slider final : public Component, public PressTarget, public DragTarget {
public:
  Event<float> Changed;  // Sent only if the value has changed.
  float Min = 0;
  float Max = 1;
  bool IsInteger = false;  // Allows only whole numbers.
  bool IsInteractable = true;
  Ref<Image> Fill;
  Ref<Rectangle> Handle;

  float Value() const { return value; }
  void SetValue(float newValue);

  FIELDS(Min, Max, Named("Whole", IsInteger), Named("Interactable", IsInteractable), Fill, Handle,
         Named("Value", value))

  void OnPointerDown(const PointerEvent& event) override { MoveToPointer(event); }
  void OnDrag(const PointerEvent& event) override { MoveToPointer(event); }
  void Created() override { UpdateLook(); }
  void FieldsChanged() override { UpdateLook(); }

private:
  void MoveToPointer(const PointerEvent& event);
  void UpdateLook();
  float value = 0;
};

}  // namespace Engine
