#pragma once

#include <array>

#include "engine/canvas/canvas.h"
#include "motion/fast_update.h"

// Fits a canvas that stands in the world to screens of all shapes.
namespace Quillon {

struct CanvasScalerSettings {
  float ReferenceWidth = 540;  // Units of the canvas.
  float ReferenceHeight = 960;
  float ShiftYTop = 0;  // Pixels that stay free, for the device's own bars.
  float ShiftYBottom = 0;
  float DefaultZ = 90;
  float MaximumAspectRatio = 2.3f;  // Width by height. Beyond these the picture isn't stretched any further.
  float MinimumAspectRatio = 1.5f;
  bool BlackBorder = false;
  FIELDS(ReferenceWidth, ReferenceHeight, ShiftYTop, ShiftYBottom, DefaultZ, MaximumAspectRatio, MinimumAspectRatio,
         BlackBorder)
};

// Fits the canvas to the view of its camera.
class CanvasScalerCustom final : public UpdateInEditorCore {
public:
  Ref<Engine::Object> Canvas;
  Ref<Engine::Camera> Camera;
  CanvasScalerSettings Settings;
  FIELDS(Canvas, Camera, Settings)

  Vector2 Scale = {1, 1};
  Vector2 DefaultOffset;  // Pixels that it leaves on each side...
  float ShiftY = 0;       // ... and by which it stands higher than the middle.

  static Ref<CanvasScalerCustom> Instance();  // The last one.
  void Refresh();

  void Created() override;
  void Started() override { Refresh(); }

protected:
  bool RegisterOnUpdate() const override { return false; }

private:
  void RenderBorder();
  Engine::Sprite plain;  // Of the borders.
  std::array<Ref<Engine::Object>, 4> borders;
};

// Keeps the proportions of its object on a canvas that is stretched.
class ScaleConstantRatio final : public Engine::Component {
public:
  bool KeepsRatio = true;
  FIELDS(Named("Enabled", KeepsRatio))
  void Frame() override;
};

// Grows its object with the canvas, once.
class ScaleCustomByCanvas final : public Engine::Component {
public:
  bool ShouldScale = true;
  FIELDS(Named("Enabled", ShouldScale))
  void Started() override;
};

// Stretches the picture of its object over the whole screen.
class ScaleImageFullscreen final : public Engine::Component {
public:
  bool EnabledCanvasShift = false;  // But for the device's bars.
  bool AutoUpdate = true;
  FIELDS(EnabledCanvasShift, AutoUpdate)

  void Refresh();
  void Started() override { Refresh(); }
  void Frame() override {
    if (AutoUpdate) Refresh();
  }
};

// Makes things in a scrolling list a little smaller, so that a bar along the lower edge doesn't cover them.
class CanvasScalerAdvanced final : public Engine::Component {
public:
  float ShiftYBottom = 0;  // Pixels.
  std::vector<Ref<Engine::Object>> ScrollItems;
  float LargeScreenHeight = 800;  // Only those higher than this...
  bool ByReference = false;       // ... shift less: by their own height, or by the one that they were made for.
  FIELDS(ShiftYBottom, ScrollItems, LargeScreenHeight, ByReference)
  void Refresh();
};

namespace ScreenSizeHelper {
Vector3 GetCanvasScale();  // 1 without a scaler.
double GetDevicePixelRatio(float dotsPerInch);
}  // namespace ScreenSizeHelper

}  // namespace Quillon
