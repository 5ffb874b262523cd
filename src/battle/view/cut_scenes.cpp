#include "battle/view/cut_scenes.h"

#include "battle/sim/battle_logic.h"
#include "battle/view/dim_bg.h"
#include "battle/view/env_effects.h"
#include "battle/view/touch.h"
#include "engine/core/input.h"
#include "engine/core/world.h"
#include "figure/visual.h"
#include "ui/ui_manager.h"

namespace App::Vis {

using Engine::Tween;
using Engine::World;
using Lib::Act::Activity;
using Lib::Act::Step;

namespace {

Step MakeStep(std::string name, std::function<void(const Step& self)> run) {
  Step step = Activity::New(std::move(name));
  step->RunAction.Add([activity = step.get(), run = std::move(run)] { run(activity->shared_from_this()); });
  return step;
}

// Returns a callback that finishes the step.
std::function<void()> FinishCallback(const Step& step) {
  return [step] { step->Finished = true; };
}

// Creates a step that lasts as long as the camera movement. Skipping the step ends the movement.
Step MakeCameraStep(std::string name, std::function<Ref<Tween>(CameraController::Callback onDone)> startMovement) {
  return MakeStep(std::move(name), [startMovement = std::move(startMovement)](const Step& self) {
    Ref<Tween> tween = startMovement(FinishCallback(self));
    if (tween)
      self->SkipAction.Add([tween] {
        if (tween) tween->Completed();
      });
  });
}

}  // namespace

Step CutSceneUtils::DisplayUi(bool display) {
  return MakeStep("DisplayUi", [display](const Step& self) {
    if (auto hud = World::Current().Get<IBattleHud>(Engine::Include::Inactive)) hud->Show(display);
    self->Finished = true;
  });
}

Step CutSceneUtils::ShowWindow(std::string name) {
  return MakeStep("ShowWindow " + name, [name](const Step& self) {
    Lib::Ui::WindowManager& windows = Lib::Ui::UiManager::Current()->WindowManager;
    Ref<Lib::Ui::WindowController> window = windows.OpenWindow(name);
    if (!window) return FinishCallback(self)();
    window->View->CloseFinished.Add([self](auto&) { self->Finished = true; });
    self->SkipAction.Add([&windows, name] { windows.CloseWindow(name); });
  });
}

Step CutSceneUtils::Wait(float seconds) {
  return MakeStep("Wait", [seconds](const Step& self) {
    auto doNothing = [](float) {};
    Engine::Animate(nullptr, seconds, doNothing)->Then(FinishCallback(self));
  });
}

Step CutSceneUtils::DimEnv(float fromAlpha, float toAlpha, float seconds, bool destroyAfter) {
  return MakeStep("DimEnv", [=](const Step& self) {
    Ref<DimBg> overlay = World::Current().Get<DimBg>();
    if (!overlay)
      overlay = Engine::Instantiate(World::Current().Templates.Load("Prefabs/Battle/Env/DimBg"))->Get<DimBg>();
    overlay->FinishedAction = [=] {
      self->Finished = true;
      if (destroyAfter) overlay->Owner()->Destroy();
    };
    self->SkipAction.Add([=] {
      self->Finished = true;
      if (overlay) overlay->Owner()->Destroy();
    });
    overlay->FadeToAlpha(fromAlpha, toAlpha, seconds);
  });
}

Step CutSceneUtils::MoveCameraTo(CameraController& camera, Vector3 position, float seconds, bool useLimits) {
  return MakeCameraStep("MoveCameraTo",
                        [=, &camera](auto onDone) { return camera.Move(position, seconds, useLimits, onDone); });
}
Step CutSceneUtils::MoveCameraHome(CameraController& camera, float x, float seconds) {
  return MakeCameraStep("MoveCameraHome", [=, &camera](auto onDone) {
    return camera.Move({x, camera.Camera.HomeY()}, seconds, /*useLimits*/ true, onDone);
  });
}
Step CutSceneUtils::MoveCameraBy(CameraController& camera, Vector3 movement, float seconds) {
  return MakeCameraStep("MoveCameraBy", [=, &camera](auto onDone) {
    return camera.Move(camera.Camera.Position() + movement, seconds, /*useLimits*/ false, onDone);
  });
}
Step CutSceneUtils::SetCameraZoom(CameraController& camera, float zoom, float seconds) {
  return MakeCameraStep("SetCameraZoom", [=, &camera](auto onDone) {
    return camera.Zoom(zoom, seconds, /*useLimits*/ false, /*center*/ {}, onDone);
  });
}
Step CutSceneUtils::ZoomCameraBy(CameraController& camera, float zoomChange, float seconds) {
  return MakeCameraStep("ZoomCameraBy", [=, &camera](auto onDone) {
    return camera.Zoom(camera.Camera.Zoom() + zoomChange, seconds, /*useLimits*/ false, /*center*/ {}, onDone);
  });
}
Step CutSceneUtils::ZoomCamera(CameraController& camera, const Engine::Curve& curve) {
  return MakeCameraStep("ZoomCamera curve", [=, &camera](auto onDone) {
    return camera.Zoom(curve, /*isRelative*/ true, /*useLimits*/ false, /*center*/ {}, onDone);
  });
}
Step CutSceneUtils::SetCameraRotation(CameraController& camera, float degrees, float seconds) {
  return MakeCameraStep("SetCameraRotation", [=, &camera](auto onDone) {
    return camera.Rotate(degrees - camera.Camera.Rotation(), seconds, onDone);
  });
}
Step CutSceneUtils::RotateCameraBy(CameraController& camera, float degrees, float seconds) {
  return MakeCameraStep("RotateCamera", [=, &camera](auto onDone) { return camera.Rotate(degrees, seconds, onDone); });
}

Step CutSceneUtils::EnableInput(const CutSceneContext& context, bool enable) {
  return MakeStep("EnableInput", [&context, enable](const Step& self) {
    const Battle::BattleLogic* battle = context.BattleSession ? context.BattleSession->BattleLogic() : nullptr;
    // Once the battle is over, touch input stays disabled.
    context.TouchManager.Enabled = enable && !(battle && battle->GameOver);
    self->Finished = true;
  });
}

// Creates a step that lasts until the player touches the screen, and then skips all steps that are running.
Step CutSceneUtils::Skip() {
  Step skip = Activity::New("Skip");
  skip->UpdateAction.Add([activity = skip.get()] {
    if (Engine::Input.Touches().empty()) return;
    // Copy the list, because skipping a step starts other steps, which shouldn't be skipped.
    for (const Step& step : std::vector(activity->ActivityManager->Activities)) step->Skip();
    activity->Finished = true;
  });
  return skip;
}

namespace {

// Jumps to the initial position, zoomed out a little, and then zooms in.
Step MakeInitialCameraStep(std::string name, const CutSceneContext& context, float seconds, float zoom,
                           bool isCentered) {
  return MakeStep(std::move(name), [=, &controller = context.CameraController](const Step& self) {
    constexpr float extraZoom = 0.5f;
    BattleCam& camera = controller.Camera;
    controller.Zoom(zoom, 0, /*useLimits*/ true);
    // A centred view usually shows the whole field. In that case, the camera can't move: XMin and XMax are both in the
    // middle of the field, so either of them centres the view.
    float x = isCentered ? camera.Limits.XMax() : camera.Limits.XMin();
    controller.Move({x, camera.HomeY()}, 0, /*useLimits*/ true);
    controller.Zoom(camera.Zoom() + extraZoom, 0, /*useLimits*/ false);
    controller.Zoom(camera.Zoom() - extraZoom, seconds, /*useLimits*/ false, /*center*/ {}, FinishCallback(self));
  });
}

}  // namespace

Step CutScenes::InitialCameraToCenter(const CutSceneContext& context, float seconds) {
  constexpr float widest = 100;  // Limited to CameraLimits::ZoomMin.
  return MakeInitialCameraStep("InitialCameraToCenter", context, seconds, widest, /*isCentered*/ true);
}
Step CutScenes::InitialCameraToPlayer(const CutSceneContext& context, float seconds) {
  constexpr float closest = 4;  // Limited to CameraLimits::ZoomMax.
  return MakeInitialCameraStep("InitialCameraToPlayer", context, seconds, closest, /*isCentered*/ false);
}

Step CutScenes::MoveCameraToUnit(const CutSceneContext& context, Vector3 position, float zoom, float seconds) {
  return MakeStep("CameraToUnitCutScene", [=, &camera = context.CameraController](const Step& self) {
    camera.Move(position, seconds, /*useLimits*/ false);
    camera.Zoom(zoom, seconds, /*useLimits*/ false, /*center*/ {}, FinishCallback(self));
  });
}

Step CutScenes::ZoomToDestroyedSummoner(const CutSceneContext& context, Visual& summoner) {
  Step step = Activity::New("SummonerDestroyCutScene");
  Vector3 position = summoner.Center()->Position();
  float viewportX = context.BattleCamera.ViewportCoord(position).x;
  // Moves the centre of the zoom towards the nearer end of the field. If the summoner isn't in the outer third of the
  // view, the offset is 0 and the camera doesn't zoom.
  float offset = 0;
  if (viewportX > 0 && viewportX < 0.33f && summoner.Side == Battle::CombatSide::Player) offset = -10;
  if (viewportX > 0.66f && viewportX < 1 && summoner.Side == Battle::CombatSide::Enemy) offset = 10;
  if (offset == 0) {
    step->Finished = true;
    return step;
  }
  BattleCam& camera = context.BattleCamera;
  camera.ShowForeground(false);  // The foreground could hide the summoner.
  constexpr float zoomInBy = 0.8f, seconds = 3.5f;
  context.CameraController.Zoom(camera.Zoom() - zoomInBy, seconds, /*useLimits*/ false, position + Vector3(offset, 0),
                                FinishCallback(step));
  // Keeps the camera within its limits while it zooms.
  step->UpdateAction.Add([&camera] { camera.SetPosition(camera.Position(), /*useLimits*/ true); });
  return step;
}

Step CutScenes::BenchmarkFly(CameraController& camera, const EnvFlyThrough& flyThrough, float seconds,
                             std::function<void()> onFinished) {
  return MakeStep("BenchmarkFly", [=, &camera, path = Ref(&flyThrough)](const Step&) {
    camera.ZoomWithNormalizedCurve(path->ZoomCurve->Curve, /*isRelative*/ false, /*useLimits*/ true, seconds);
    camera.Move(*path->FlySpline, seconds, /*useLimits*/ false, onFinished);
  });
}

}  // namespace App::Vis
