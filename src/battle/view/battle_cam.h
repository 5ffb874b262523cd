#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "engine/core/curve.h"
#include "engine/core/tween.h"
#include "engine/draw/camera.h"

namespace Lib::Vis {
class Spline;
}

namespace App::Vis {

class BattleCam;
class ParallaxLayer;

// Limits the position and the zoom of the battle camera. The zoom is half the height of the view, so larger values show
// more: ZoomMin, the widest view, is the largest number, and ZoomMax, the closest view, is the smallest.
class CameraLimits {
public:
  bool UseCustomMinZoom = false;  // Limits the widest view to CustomMinZoomValue instead of the whole field.
  float CustomMinZoomValue = 0;   // The width of the widest view, in world units.
  float ZoomMax = 4.46f;
  float LeftSpace = 0;  // How far the view can extend beyond the ends of the field.
  float RightSpace = 0;

  float XMin() const;
  float XMax() const;
  float ZoomMin() const;
  Vector3 ClampCameraPosition(Vector3 position) const;
  float ClampCameraZoom(float zoom) const;

private:
  friend class BattleCam;
  const BattleCam* cam = nullptr;
  Ref<Engine::Object> left, right;  // The ends of the field.
};

// Controls a battle's main camera and the cameras for the scenery behind and in front of the lane. Each scenery layer
// scrolls and zooms at its own speed. The ground stays at the same height on the screen at every zoom level.
class BattleCam final : public Tracked {
public:
  BattleCam(Ref<Engine::Camera> main, std::vector<Ref<Engine::Camera>> parallaxCameras);

  CameraLimits Limits;
  Vector3 InitialPos;
  bool ParallaxShiftEnabled = true;
  std::vector<Ref<ParallaxLayer>> Layers;
  Ref<Engine::Object> CameraZoomLineInWorldTransform;  // Stays at the same height on the screen at any zoom level.
  Ref<Engine::Object> Horizon;                         // Where the ground ends and the distant scenery begins.
  void SetBounds(Ref<Engine::Object> left, Ref<Engine::Object> right);

  const Ref<Engine::Camera>& Main() const { return cameras.front(); }
  Vector3 Position() const;
  Vector2 Size() const;       // The size of the view in world units.
  Vector3 MinCoords() const;  // The lower left corner of the view.
  Vector3 MaxCoords() const;
  float Zoom() const { return Main()->Size; }
  float Aspect() const { return Main()->Aspect(); }
  float Rotation() const;
  float HomeY() const;  // The camera's default Y coordinate at the current zoom.
  bool IsCameraLeft() const;
  bool IsCameraRight() const;

  void SetPosition(Vector3 position, bool useLimits);
  void Shift(Vector3 movement, bool useLimits) { SetPosition(Position() + movement, useLimits); }
  void SetRotation(float degrees);
  // Sets the size of the main camera's view, and scales the views of the other cameras by the same factor.
  void SetOrthographicSize(float size);
  // Changes the zoom. If `center` is set, zooms towards this point. Sends the UI event ZoomLimit when a limit is
  // reached.
  void SetZoom(float zoom, bool useLimits, std::optional<Vector3> center = {}) {
    ZoomBy(zoom - Zoom(), useLimits, center);
  }
  void ZoomBy(float delta, bool useLimits, std::optional<Vector3> center = {});

  // Shows or hides the scenery in front of the lane, and words such as "Critical!".
  void ShowForeground(bool show);

  Vector3 ScreenToWorldDir(Vector2 pixels) const;
  Vector3 ViewPortToWorldPoint(Vector2 point) const { return Main()->ViewportToWorld(point); }
  Vector2 ViewportCoord(Vector3 worldPosition) const { return Main()->ToViewport(worldPosition); }

  void Update();  // Call this every frame.

private:
  void ChangeZoom(float delta, bool useLimits);
  void ShiftLayers(float cameraMovement);
  void AlignForeground();
  void AlignHorizon();

  std::vector<Ref<Engine::Camera>> cameras;  // The main camera comes first.
  float initialZoom;
  float lastAspect;  // The aspect ratio in the last frame.
};

// Animates the battle camera for cut scenes. To end a movement early, call Completed on its tween. The camera then
// stays where it is.
class CameraController {
public:
  using Callback = std::function<void()>;
  explicit CameraController(BattleCam& camera) : Camera(camera) {}
  BattleCam& Camera;

  // If `seconds` is 0, the functions that move to a position or zoom to a value take effect immediately and return
  // null.
  Ref<Engine::Tween> Move(Vector3 target, float seconds, bool useLimits, Callback onDone = {});
  Ref<Engine::Tween> Move(const Lib::Vis::Spline& spline, float seconds, bool useLimits, Callback onDone = {});
  Ref<Engine::Tween> Rotate(float byDegrees, float seconds, Callback onDone = {});
  Ref<Engine::Tween> Zoom(float targetZoom, float seconds, bool useLimits, std::optional<Vector3> center = {},
                          Callback onDone = {});

  // Zooms along a curve, which also defines the duration. If `isRelative` is true, the curve's values are added to the
  // initial zoom.
  Ref<Engine::Tween> Zoom(const Engine::Curve& curve, bool isRelative, bool useLimits,
                          std::optional<Vector3> center = {}, Callback onDone = {});
  // The curve's times range from 0 to 1, regardless of the duration.
  Ref<Engine::Tween> ZoomWithNormalizedCurve(const Engine::Curve& curve, bool isRelative, bool useLimits, float seconds,
                                             std::optional<Vector3> center = {}, Callback onDone = {});

private:
  Ref<Engine::Tween> StartTween(float seconds, std::function<void(float t)> onProgress, Callback onDone);
};

}  // namespace App::Vis
