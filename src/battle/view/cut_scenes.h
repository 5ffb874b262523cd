#pragma once

#include "battle/view/activity.h"
#include "battle/view/battle_cam.h"
#include "battle/view/battle_session.h"

namespace App::Vis {

class EnvFlyThrough;
class TouchManager;
class Visual;

// What a battle's cut scenes can control.
struct CutSceneContext {
  Vis::CameraController& CameraController;
  BattleCam& BattleCamera;
  Ref<IBattleSession> BattleSession;
  Vis::BattleVisual* BattleVisual = nullptr;
  Vis::TouchManager& TouchManager;
};

// The building blocks of cut scenes. Each function creates a step, which starts when it is run and finishes when its
// work is done.
namespace CutSceneUtils {

using Lib::Act::Step;

Step DisplayUi(bool display);       // Shows or hides the HUD.
Step ShowWindow(std::string name);  // Finishes when the window is closed.
Step Wait(float seconds);           // In game time, which continues while the battle is paused.
Step DimEnv(float fromAlpha, float toAlpha, float seconds, bool destroyAfter);
Step MoveCameraTo(CameraController& camera, Vector3 position, float seconds, bool useLimits);
// Moves to `x` and to the camera's default height at the current zoom (BattleCam::HomeY).
Step MoveCameraHome(CameraController& camera, float x, float seconds);
Step MoveCameraBy(CameraController& camera, Vector3 movement, float seconds);
Step SetCameraZoom(CameraController& camera, float zoom, float seconds);
Step ZoomCameraBy(CameraController& camera, float zoomChange, float seconds);
Step ZoomCamera(CameraController& camera, const Engine::Curve& curve);
Step SetCameraRotation(CameraController& camera, float degrees, float seconds);
Step RotateCameraBy(CameraController& camera, float degrees, float seconds);
Step EnableInput(const CutSceneContext& context, bool enable);
// Creates a step that lets the player skip a cut scene. Run it in parallel with the cut scene: the first touch skips
// all steps that are running. Use SetSkip to define what happens next.
Step Skip();

}  // namespace CutSceneUtils

// Cut scenes that consist of a single step.
namespace CutScenes {

using Lib::Act::Step;

Step InitialCameraToCenter(const CutSceneContext& context, float seconds);  // Shows the widest view.
Step InitialCameraToPlayer(const CutSceneContext& context, float seconds);  // Shows the player's end of the field.
Step MoveCameraToUnit(const CutSceneContext& context, Vector3 position, float zoom, float seconds);
// Zooms in on a defeated summoner. Starts immediately, not when the step is run.
Step ZoomToDestroyedSummoner(const CutSceneContext& context, Visual& summoner);
Step BenchmarkFly(CameraController& camera, const EnvFlyThrough& flyThrough, float seconds,
                  std::function<void()> onFinished);

}  // namespace CutScenes

}  // namespace App::Vis
