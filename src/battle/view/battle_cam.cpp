#include "battle/view/battle_cam.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "battle/view/parallax.h"
#include "engine/core/world.h"
#include "motion/spline.h"
#include "ui/event.h"

namespace App::Vis {

using Engine::Camera;
using Engine::Ease;
using Engine::Tween;

float CameraLimits::XMin() const { return left->Position().x + (cam->Size().x / 2) - LeftSpace; }
float CameraLimits::XMax() const { return right->Position().x - (cam->Size().x / 2) + RightSpace; }

// Returns the zoom of the widest view. The zoom is half the height of the view.
float CameraLimits::ZoomMin() const {
  float fieldWidth = std::abs(right->Position().x - left->Position().x) + LeftSpace + RightSpace;
  return (UseCustomMinZoom ? CustomMinZoomValue : fieldWidth) / cam->Aspect() / 2;
}

// Keeps the camera between XMin and XMax. If the view is wider than the field, XMax takes precedence.
Vector3 CameraLimits::ClampCameraPosition(Vector3 position) const {
  return {std::min(std::max(XMin(), position.x), XMax()), position.y, position.z};
}

// Clamps the zoom to its limits. ZoomMax, the closest view, is the smaller number, because the zoom is half the height
// of the view.
float CameraLimits::ClampCameraZoom(float zoom) const { return std::min(std::max(ZoomMax, zoom), ZoomMin()); }

BattleCam::BattleCam(Ref<Camera> main, std::vector<Ref<Camera>> parallaxCameras)
    : InitialPos(main->Owner()->Position()),
      Layers(Engine::World::Current().GetAll<ParallaxLayer>()),
      cameras(std::move(parallaxCameras)),
      initialZoom(main->Size),
      lastAspect(main->Aspect()) {
  Limits.cam = this;
  cameras.insert(cameras.begin(), main);
}

void BattleCam::SetBounds(Ref<Engine::Object> left, Ref<Engine::Object> right) {
  Limits.left = left;
  Limits.right = right;
}

Vector3 BattleCam::Position() const { return Main()->Owner()->Position(); }
Vector2 BattleCam::Size() const { return {Aspect() * Zoom() * 2, Zoom() * 2}; }
Vector3 BattleCam::MinCoords() const { return Position().xy() - (Size() / 2); }
Vector3 BattleCam::MaxCoords() const { return Position().xy() + (Size() / 2); }
float BattleCam::Rotation() const { return Main()->Owner()->LocalRotation(); }

// Returns the Y coordinate at which the camera shows CameraZoomLineInWorldTransform at the same height on the screen as
// in the initial view.
float BattleCam::HomeY() const {
  if (!CameraZoomLineInWorldTransform) return InitialPos.y;
  float lineY = CameraZoomLineInWorldTransform->Position().y;
  return lineY + ((InitialPos.y - lineY) * Zoom() / initialZoom);
}

bool BattleCam::IsCameraLeft() const { return std::abs(Position().x - Limits.XMin()) < 0.1f; }
bool BattleCam::IsCameraRight() const { return std::abs(Position().x - Limits.XMax()) < 0.1f; }

void BattleCam::SetPosition(Vector3 position, bool useLimits) {
  float previousX = Position().x;
  Main()->Owner()->SetPosition(useLimits ? Limits.ClampCameraPosition(position) : position);
  ShiftLayers(Position().x - previousX);
}

void BattleCam::SetRotation(float degrees) { Main()->Owner()->SetLocalRotation(degrees); }

// Multiplies the sizes instead of setting them, because each camera can have a different size.
void BattleCam::SetOrthographicSize(float size) {
  float factor = size / Main()->Size;
  for (const Ref<Camera>& camera : cameras) camera->Size *= factor;
}

// Scrolls the scenery layers when the camera has moved. A layer with speed 1 is fixed in the world, and a layer with
// speed 0 moves along with the camera.
void BattleCam::ShiftLayers(float cameraMovement) {
  if (!ParallaxShiftEnabled || cameraMovement == 0) return;
  for (const Ref<ParallaxLayer>& layer : Layers) {
    const Ref<Engine::Object>& container = layer->Container();
    container->SetX(container->Position().x + ((1 - layer->Speed) * cameraMovement));
    for (const Ref<EnvObject>& object : layer->MicroParalaxObjects) object->Shift(cameraMovement);
  }
}

// Changes the zoom. If `center` is set, this point stays at the same position on the screen.
void BattleCam::ZoomBy(float delta, bool useLimits, std::optional<Vector3> center) {
  if (!center) return ChangeZoom(delta, useLimits);
  float previousZoom = Zoom();
  Vector2 offsetPerZoom = (*center - Position()).xy() / previousZoom;
  ChangeZoom(delta, useLimits);
  Shift(-Vector3(offsetPerZoom * (Zoom() - previousZoom)), /*useLimits*/ false);
}

static void SendZoomLimitEvent(const CameraLimits& limits, float zoom, float change) {
  using namespace Lib::Ui::Evt;
  if (zoom == limits.ZoomMax && std::abs(change) > 0.0001f) Lib::Ui::Evt::Event{Types::ZoomLimit, "max"}.Send();
  else if (std::abs(zoom - limits.ZoomMin()) < 0.01f) Lib::Ui::Evt::Event{Types::ZoomLimit, "min"}.Send();
}

void BattleCam::ChangeZoom(float delta, bool useLimits) {
  const Ref<Camera>& main = Main();
  float previousZoom = Zoom();
  float zoom = useLimits ? Limits.ClampCameraZoom(previousZoom + delta) : previousZoom + delta;
  float change = zoom - previousZoom;
  SendZoomLimitEvent(Limits, zoom, change);

  const Ref<Engine::Object>& zoomLine = CameraZoomLineInWorldTransform;
  Vector2 previousLinePoint = zoomLine ? main->ToViewport(zoomLine->Position()) : Vector2();
  main->Size = zoom;
  // The position limits depend on the zoom, so apply them again.
  if (useLimits) SetPosition(Position(), /*useLimits*/ true);
  if (zoomLine) {  // Keep the line at the same height on the screen.
    Vector2 linePoint = main->ToViewport(zoomLine->Position());
    float lineMovement = main->ViewportToWorld(linePoint).y - main->ViewportToWorld(previousLinePoint).y;
    main->Owner()->SetY(Position().y + lineMovement);
  }
  AlignForeground();
  for (const Ref<ParallaxLayer>& layer : Layers) {
    if (layer->Camera && layer->Camera != main) layer->Camera->Size += change * layer->ZoomFactor();
  }
  AlignHorizon();
}

// Keeps the distant scenery at the horizon, although it zooms less than the ground. On very wide screens, also enlarges
// it so that it reaches both edges.
void BattleCam::AlignHorizon() {
  constexpr float sceneryWidth = 26;  // In world units, before scaling.
  if (!Horizon) return;
  float horizonY = Horizon->Position().y;
  for (const Ref<ParallaxLayer>& layer : Layers) {
    const Ref<Camera>& camera = layer->Camera;
    if (!camera || camera == Main() || layer->Order >= ParallaxLayer::OrderType::Fg0) continue;
    camera->Owner()->SetLocalY((horizonY - HomeY()) * (1 - camera->Size / Zoom()));
    float scale = std::max(1.f, 2 * camera->Size * Aspect() / sceneryWidth);
    layer->Container()->SetLocalScale(scale);
    layer->Container()->SetLocalY((horizonY - layer->Owner()->Position().y) * (1 - scale));
  }
}

// Moves the scenery in front of the lane down by up to one unit when the camera zooms in.
void BattleCam::AlignForeground() {
  auto foreground =
      std::ranges::find_if(Layers, [](auto& layer) { return layer->Order == ParallaxLayer::OrderType::Fg0; });
  if (foreground == Layers.end()) return;
  // ZoomMin, the widest view, is the larger number, because the zoom is half the height of the view.
  float zoomRange = Limits.ZoomMin() - Limits.ZoomMax;
  float zoomedOutShare = zoomRange <= 0 ? 0 : std::clamp((Zoom() - Limits.ZoomMax) / zoomRange, 0.f, 1.f);
  (*foreground)->Owner()->SetLocalY(zoomedOutShare - 1);
}

void BattleCam::ShowForeground(bool show) {
  for (const Ref<Camera>& camera : cameras) {
    bool isInFront = camera->Depth() > Main()->Depth();  // Renders after the main camera.
    if (isInFront) camera->SetEnabled(show);
  }
}

Vector3 BattleCam::ScreenToWorldDir(Vector2 pixels) const {
  return Main()->ToWorld(pixels, 0) - Main()->ToWorld({}, 0);
}

void BattleCam::Update() {
  // If the window's aspect ratio changes, keep the same width of the field in view.
  float previousAspect = std::exchange(lastAspect, Aspect());
  if (previousAspect != lastAspect) SetZoom(Zoom() * previousAspect / lastAspect, /*useLimits*/ false);
  for (const Ref<ParallaxLayer>& layer : Layers) {
    if (layer->Align == ParallaxLayer::Alignment::None) continue;
    const Ref<Camera>& camera = layer->Camera ? layer->Camera : Main();
    float edge = camera->ViewportToWorld({0, layer->Align == ParallaxLayer::Alignment::Top ? 1.f : 0.f}).y;
    layer->Container()->SetY(std::max(edge, layer->Lowest));
  }
}

Ref<Tween> CameraController::StartTween(float seconds, std::function<void(float)> onProgress, Callback onDone) {
  Ref<Tween> tween = Engine::Animate(Camera.Main()->Owner(), seconds, std::move(onProgress));
  // Other code can call the tween's `Completed` early, so stop the tween here. This destroys the tween together with
  // this lambda, so copy `onDone` first.
  tween->Then([tween, onDone = std::move(onDone)] {
    Callback callback = onDone;
    tween->Stop();
    if (callback) callback();
  });
  return tween;
}

Ref<Tween> CameraController::Move(Vector3 target, float seconds, bool useLimits, Callback onDone) {
  if (seconds == 0) {
    Camera.SetPosition(target, useLimits);
    if (onDone) onDone();
    return nullptr;
  }
  return StartTween(
      seconds,
      [=, this, initialPosition = Camera.Position()](float t) {
        Camera.SetPosition(Lerp(initialPosition, target, t), useLimits);
      },
      std::move(onDone));
}

Ref<Tween> CameraController::Move(const Lib::Vis::Spline& spline, float seconds, bool useLimits, Callback onDone) {
  return StartTween(
      seconds,
      [=, this, path = Ref(&spline)](float t) {
        if (path) Camera.SetPosition(path->Point(t), useLimits);
      },
      std::move(onDone));
}

Ref<Tween> CameraController::Rotate(float byDegrees, float seconds, Callback onDone) {
  float initialRotation = Camera.Rotation();
  Ref<Tween> tween = StartTween(
      seconds, [=, this](float t) { Camera.SetRotation(initialRotation + (byDegrees * t)); }, std::move(onDone));
  tween->With(Ease::Linear);
  return tween;
}

Ref<Tween> CameraController::Zoom(float targetZoom, float seconds, bool useLimits, std::optional<Vector3> center,
                                  Callback onDone) {
  if (seconds == 0) {
    Camera.SetZoom(targetZoom, useLimits, center);
    if (onDone) onDone();
    return nullptr;
  }
  return StartTween(
      seconds,
      [=, this, initialZoom = Camera.Zoom()](float t) {
        Camera.SetZoom(Lerp(initialZoom, targetZoom, t), useLimits, center);
      },
      std::move(onDone));
}

Ref<Tween> CameraController::Zoom(const Engine::Curve& curve, bool isRelative, bool useLimits,
                                  std::optional<Vector3> center, Callback onDone) {
  Engine::Curve normalizedCurve = curve;  // The same curve, but with times from 0 to 1.
  for (Engine::Curve::Key& key : normalizedCurve.Keys) {
    key.Time /= curve.Length();
    key.InSlope *= curve.Length();
    key.OutSlope *= curve.Length();
  }
  return ZoomWithNormalizedCurve(normalizedCurve, isRelative, useLimits, curve.Length(), center, std::move(onDone));
}

Ref<Tween> CameraController::ZoomWithNormalizedCurve(const Engine::Curve& curve, bool isRelative, bool useLimits,
                                                     float seconds, std::optional<Vector3> center, Callback onDone) {
  float initialZoom = isRelative ? Camera.Zoom() : 0;
  return StartTween(
      seconds, [=, this](float t) { Camera.SetZoom(initialZoom + curve.At(t), useLimits, center); }, std::move(onDone));
}

}  // namespace App::Vis
