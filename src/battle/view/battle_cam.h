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

// How far the battle's camera may go. A zoom is half the view's height: the larger, the more one sees. So ZoomMin, the
// widest view, is the largest number, and ZoomMax the smallest.
class CameraLimits {
public:
  bool UseCustomMinZoom = false;  // The widest view is as wide as that, not as the whole field.
  float CustomMinZoomValue = 0;
  float ZoomMax = 4.46f;
  float LeftSpace = 0;  // How far one sees beyond the ends of the field.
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

// The eye on the battle: the main camera, and those that draw the scenery behind and before the lane. The scenery
// slides and grows at its own pace, and the ground stays at its height on the screen however near one looks.
class BattleCam final : public Tracked {
public:
  BattleCam(Ref<Engine::Camera> main, std::vector<Ref<Engine::Camera>> parallaxCameras);

  CameraLimits Limits;
  Vector3 InitialPos;
  bool ParallaxShiftEnabled = true;
  std::vector<Ref<ParallaxLayer>> Layers;
  Ref<Engine::Object> CameraZoomLineInWorldTransform;  // What keeps its height on the screen.
  Ref<Engine::Object> Horizon;                         // Where the lane ends and the scenery begins.
  void SetBounds(Ref<Engine::Object> left, Ref<Engine::Object> right);

  const Ref<Engine::Camera>& Main() const { return cameras.front(); }
  Vector3 Position() const;
  Vector2 Size() const;       // Of the view, in the world.
  Vector3 MinCoords() const;  // Its corners.
  Vector3 MaxCoords() const;
  float Zoom() const { return Main()->Size; }
  float Aspect() const { return Main()->Aspect(); }
  float Rotation() const;
  float HomeY() const;  // Where the camera stands at this zoom when nothing has moved it up or down.
  bool IsCameraLeft() const;
  bool IsCameraRight() const;

  void SetPosition(Vector3 position, bool useLimits);
  void Shift(Vector3 by, bool useLimits) { SetPosition(Position() + by, useLimits); }
  void SetRotation(float degrees);
  void SetOrthographicSize(float size);  // Of the main camera; the others grow with it.
  // About a point, which then stays where it is on the screen. Tells ZoomLimit when it arrives at a limit.
  void SetZoom(float zoom, bool useLimits, std::optional<Vector3> center = {}) {
    ZoomBy(zoom - Zoom(), useLimits, center);
  }
  void ZoomBy(float delta, bool useLimits, std::optional<Vector3> center = {});

  void ShowForeground(bool show);  // The trees between the fight and the eye.

  Vector3 ScreenToWorldDir(Vector2 pixels) const;
  Vector3 ViewPortToWorldPoint(Vector2 point) const { return Main()->ViewportToWorld(point); }
  Vector2 ViewportCoord(Vector3 world) const { return Main()->ToViewport(world); }

  void Update();  // Every frame.

private:
  void ZoomOnly(float delta, bool useLimits);
  void ShiftLayers(float cameraMove);
  void AlignFrontLayer();
  void AlignHorizon();

  std::vector<Ref<Engine::Camera>> cameras;  // The main one first.
  float initialZoom;
  float lastAspect;  // Of the last frame.
};

// Moves the battle's camera by itself, for scenes and lessons. Each move can be hurried to its end by its Completed.
class CameraController {
public:
  using Done = std::function<void()>;
  explicit CameraController(BattleCam& camera) : Camera(camera) {}
  BattleCam& Camera;

  // With no time they act at once, and there is no tween.
  Ref<Engine::Tween> Move(Vector3 to, float seconds, bool useLimits, Done done = {});
  Ref<Engine::Tween> Move(const Lib::Vis::Spline& along, float seconds, bool useLimits, Done done = {});
  Ref<Engine::Tween> Rotate(float byDegrees, float seconds, Done done = {});
  Ref<Engine::Tween> Zoom(float to, float seconds, bool useLimits, std::optional<Vector3> center = {}, Done done = {});

  // Along a curve, which takes its own time. A relative one begins at the zoom that is.
  Ref<Engine::Tween> Zoom(const Engine::Curve& curve, bool isRelative, bool useLimits,
                          std::optional<Vector3> center = {}, Done done = {});
  Ref<Engine::Tween> ZoomWithNormalizedCurve(const Engine::Curve& curve, bool isRelative, bool useLimits, float seconds,
                                             std::optional<Vector3> center = {}, Done done = {});

private:
  Ref<Engine::Tween> Start(float seconds, std::function<void(float t)> report, Done done);
};

}  // namespace App::Vis
