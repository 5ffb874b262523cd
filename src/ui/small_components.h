#pragma once

#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "engine/canvas/pointer.h"
#include "engine/draw/camera.h"
#include "ui/controller.h"

// Small components for templates.
namespace Lib::Ui {

// Hides its object on very wide screens, where there is no room for it.
class HideOnUltrawide final : public Engine::Component {
public:
  void Started() override;
};

// Shows its object only if the server has enabled a feature for this player. If ActiveIfPassed is false, shows it only
// if the feature is disabled. Checked once, when the object is created.
class ExperimentActivator final : public Engine::Component {
public:
  std::string ExperimentName;
  bool ActiveIfPassed = true;
  FIELDS(Required(ExperimentName), ActiveIfPassed)
  void Created() override;
};

// An image that fades in after a short delay whenever it becomes visible. It receives touches from the start.
class FadeInImage final : public Engine::Image {
public:
  float Delay = 0.2f;  // Seconds of real time, like FadeIn.
  float FadeIn = 0.3f;
  FIELDS_WITH_BASE(Engine::Image, Delay, FadeIn)
  void Enabled() override;
  void LateFrame() override;

private:
  ::Color Tint() const override;
  double visibleSince = 0;
};

// Makes each <link> in its object's label open in the browser when touched.
class OpenHyperlinks final : public Engine::Component, public Engine::PressTarget {
public:
  void OnPointerDown(const Engine::PointerEvent& event) override;
};

// Makes its object as large as one of its children, plus a margin.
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

// Switches an orthographic camera to perspective and back, for example for a rotating chest. Objects on the canvas keep
// their size.
class Ortho2Persp final : public Engine::Component {
public:
  Ref<Engine::Camera> Camera;
  float FarPlaneDistance = 10;  // Distance from the camera, which is 10 units in front of the canvas.
  FIELDS(Camera, FarPlaneDistance)
  void SwitchToPerspective();
  void SwitchToOrtho();
  static float GetFieldOfView(float orthoSize, float distanceFromOrigin);
};

// Resizes its object to the size of the screen in pixels.
class ScreenStretcher final : public Engine::Component {
public:
  void Created() override;
};

}  // namespace Lib::Ui
