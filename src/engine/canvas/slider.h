#pragma once

#include "base/event.h"
#include "engine/canvas/image.h"
#include "engine/canvas/pointer.h"

namespace Engine {

// A value that a finger sets along a bar: the image "Fill" grows up to it, and "Handle" lies at it.
class Slider final : public Component, public PressTarget, public DragTarget {
public:
  Event<float> Changed;  // Only when it did.
  float Min = 0;
  float Max = 1;
  bool IsInteger = false;  // Whole numbers only.
  bool IsInteractable = true;
  Ref<Image> Fill;
  Ref<Rectangle> Handle;

  float Value() const { return value; }
  void SetValue(float to);

  FIELDS(Min, Max, Named("Whole", IsInteger), Named("Interactable", IsInteractable), Fill, Handle,
         Named("Value", value))

  void OnPointerDown(const PointerEvent& event) override { MoveToPointer(event); }
  void OnDrag(const PointerEvent& event) override { MoveToPointer(event); }
  void Created() override { Show(); }
  void FieldsChanged() override { Show(); }

private:
  void MoveToPointer(const PointerEvent& event);
  void Show();
  float value = 0;
};

}  // namespace Engine
