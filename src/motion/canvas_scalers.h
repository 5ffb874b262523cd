#pragma once

#include <array>

#include "engine/canvas/canvas.h"
#include "motion/fast_update.h"

// Fits a world-space canvas to screens of any size and aspect ratio.
namespace Quillon {

struct CanvasScalerSettings {
  float ReferenceWidth = 540;  // In canvas units.
  float ReferenceHeight = 960;
  float ShiftYTop = 0;  // The margins for the device's system bars, in pixels.
  float ShiftYBottom = 0;
  float DefaultZ = 90;
  // Limits for the canvas's aspect ratio (width / height). Wider or taller screens have borders around the canvas.
  float MaximumAspectRatio = 2.3f;
  float MinimumAspectRatio = 1.5f;
  bool BlackBorder = false;
  FIELDS(ReferenceWidth, ReferenceHeight, ShiftYTop, ShiftYBottom, DefaultZ, MaximumAspectRatio, MinimumAspectRatio,
         BlackBorder)
};

// Scales the canvas to fill the view of its camera.
class CanvasScalerCustom final : public UpdateInEditorCore {
public:
  Ref<Engine::Object> Canvas;
  Ref<Engine::Camera> Camera;
  CanvasScalerSettings Settings;
  FIELDS(Canvas, Camera, Settings)

  Vector2 Scale = {1, 1};
  Vector2 DefaultOffset;  // The empty space on each side of the canvas, in pixels.
  float ShiftY = 0;       // How far the canvas is above the centre of the screen, in pixels.

  static Ref<CanvasScalerCustom> Instance();  // Returns the most recently created scaler.
  void Refresh();

  void Created() override;
  void Started() override { Refresh(); }

protected:
  bool RegisterOnUpdate() const override { return false; }

private:
  void RenderBorder();
  Engine::Sprite whiteSprite;  // Tinted black to draw the borders.
  std::array<Ref<Engine::Object>, 4> borders;
};

// Preserves the aspect ratio of its object on a stretched canvas.
class ScaleConstantRatio final : public Engine::Component {
public:
  bool KeepsRatio = true;
  FIELDS(Named("Enabled", KeepsRatio))
  void Frame() override;
};

// Multiplies its object's scale by the canvas's scale, once at the start.
class ScaleCustomByCanvas final : public Engine::Component {
public:
  bool ShouldScale = true;
  FIELDS(Named("Enabled", ShouldScale))
  void Started() override;
};

// Stretches the image of its object to fill the screen.
class ScaleImageFullscreen final : public Engine::Component {
public:
  bool EnabledCanvasShift = false;  // If true, leaves space for the system bars.
  bool AutoUpdate = true;
  FIELDS(EnabledCanvasShift, AutoUpdate)

  void Refresh();
  void Started() override { Refresh(); }
  void Frame() override {
    if (AutoUpdate) Refresh();
  }
};

// Shrinks the items of a scrolling list slightly, so that a bar at the bottom of the screen doesn't cover them.
class CanvasScalerAdvanced final : public Engine::Component {
public:
  float ShiftYBottom = 0;  // The height of the bar, in pixels.
  std::vector<Ref<Engine::Object>> ScrollItems;
  float LargeScreenHeight = 800;  // In pixels. On taller screens, the items are shifted less.
  // How the shift is reduced on taller screens. If true, it is multiplied by LargeScreenHeight / height, otherwise by
  // the fraction of the height that isn't covered by the bar.
  bool ByReference = false;
  FIELDS(ShiftYBottom, ScrollItems, LargeScreenHeight, ByReference)
  void Refresh();
};

namespace ScreenSizeHelper {
Vector3 GetCanvasScale();  // {1, 1, 1} if there is no scaler.
double GetDevicePixelRatio(float dotsPerInch);
}  // namespace ScreenSizeHelper

}  // namespace Quillon
