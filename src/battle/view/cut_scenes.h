#pragma once

#include "battle/view/activity.h"
#include "battle/view/battle_cam.h"
#include "battle/view/battle_session.h"

namespace App::Vis {

class EnvFlyThrough;
class TouchManager;
class Visual;

// What the scenes of a battle may drive.
struct CutSceneContext {
  Vis::CameraController& CameraController;
  BattleCam& BattleCamera;
  Ref<IBattleSession> BattleSession;
  Vis::BattleVisual* BattleVisual = nullptr;
  Vis::TouchManager& TouchManager;
};

// The steps of which scenes are made. Each does its work when it is run, and finishes when that is done.
namespace CutSceneUtils {

using Lib::Act::Step;

Step DisplayUi(bool display);       // The hand of cards and all around it.
Step ShowWindow(std::string name);  // Until it is closed.
Step Wait(float seconds);           // Of game time: a paused battle doesn't stop it.
Step DimEnv(float fromAlpha, float toAlpha, float seconds, bool destroyAfter);
Step MoveCameraTo(CameraController& camera, Vector3 to, float seconds, bool useLimits);
Step MoveCameraHome(CameraController& camera, float x, float seconds);  // To the height that belongs to its zoom.
Step MoveCameraBy(CameraController& camera, Vector3 by, float seconds);
Step SetCameraZoom(CameraController& camera, float zoom, float seconds);
Step ZoomCameraBy(CameraController& camera, float by, float seconds);
Step ZoomCamera(CameraController& camera, const Engine::Curve& curve);
Step SetCameraRotation(CameraController& camera, float degrees, float seconds);
Step RotateCameraBy(CameraController& camera, float degrees, float seconds);
Step EnableInput(const CutSceneContext& context, bool enable);
Step Skip();  // Beside a scene: the first touch skips all of it. Its SetSkip tells what comes instead.

}  // namespace CutSceneUtils

// Scenes of a single step.
namespace CutScenes {

using Lib::Act::Step;

Step InitialCameraToCenter(const CutSceneContext& context, float seconds);  // The whole field...
Step InitialCameraToPlayer(const CutSceneContext& context, float seconds);  // ... or one's own end of it.
Step CameraToUnit(const CutSceneContext& context, Vector3 place, float zoom, float seconds);
Step SummonerDestroy(const CutSceneContext& context, Visual& summoner);  // Begins at once.
Step BenchmarkFly(CameraController& camera, const EnvFlyThrough& flyThrough, float seconds,
                  std::function<void()> onFinished);

}  // namespace CutScenes

}  // namespace App::Vis
