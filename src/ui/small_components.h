#pragma once

#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/canvas/pointer.h"
#include "engine/draw/camera.h"
#include "ui/controller.h"

// Small things that templates put on their objects.
namespace Lib::Ui {

// For what there is no room for on very wide screens.
class HideOnUltrawide final : public Engine::Component {
public:
  void Started() override;
};

// Shows its object only while one of the server's features is on, or only while it is off. It asks once.
class ExperimentActivator final : public Engine::Component {
public:
  std::string ExperimentName;
  bool ActiveIfPassed = true;
  FIELDS(Required(ExperimentName), ActiveIfPassed)
  void Created() override;
};

// A picture that isn't there for a moment and then fades in, whenever it comes to be seen. Fingers feel it at once.
class FadeInImage final : public Engine::Image {
public:
  float Delay = 0.2f;  // Real seconds.
  float FadeIn = 0.3f;
  FIELDS_WITH_BASE(Engine::Image, Delay, FadeIn)
  void Enabled() override;
  void LateFrame() override;

private:
  ::Color Tint() const override;
  double since = 0;
};

// The <link>s of the text on its object open in the browser.
class OpenHyperlinks final : public Engine::Component, public Engine::PressTarget {
public:
  void OnPointerDown(const Engine::PointerEvent& event) override;
};

// As large as one of its children, with a margin.
class ChildContentSizeFitter final : public Engine::Component {
public:
  RequiredRef<Engine::Rectangle> Child;
  bool Horizontal = false;
  bool Vertical = false;
  float HorizontalOffset = 0;
  float VerticalOffset = 0;
  FIELDS(Child, Horizontal, Vertical, HorizontalOffset, VerticalOffset)
  void LateFrame() override;
};

// Gives a flat camera depth for a while, such as for a chest that turns, without changing how large things are.
class Ortho2Persp final : public Engine::Component {
public:
  Ref<Engine::Camera> Camera;
  float FarPlaneDistance = 10;  // From the camera, which stands 10 before the canvas.
  FIELDS(Camera, FarPlaneDistance)
  void SwitchToPerspective();
  void SwitchToOrtho();
  static float GetFieldOfView(float orthoSize, float distanceFromOrigin);
};

// As large as the screen has pixels.
class ScreenStretcher final : public Engine::Component {
public:
  void Created() override;
};

}  // namespace Lib::Ui
