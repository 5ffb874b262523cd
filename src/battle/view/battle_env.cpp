#include "battle/view/battle_env.h"

#include <algorithm>
#include <utility>

#include "battle/view/activity.h"
#include "battle/view/battle_env_handler.h"
#include "battle/view/battle_visual.h"
#include "battle/view/boss_intro.h"
#include "battle/view/cut_scenes.h"
#include "battle/view/env_effects.h"
#include "battle/view/object_list.h"
#include "battle/view/parallax.h"
#include "engine/core/layers.h"
#include "engine/core/template_requirements.h"
#include "engine/core/world.h"
#include "engine/draw/sprite_renderer.h"
#include "figure/context.h"
#include "figure/figure.h"
#include "figure/visual.h"
#include "motion/sprite_helpers.h"
#include "ui/event.h"

namespace App::Vis {

using Engine::Camera;
using Engine::Object;

BattleEnv::BattleEnv() = default;
BattleEnv::~BattleEnv() = default;

// Settings from the game database (DbData) take precedence over those from the MissionEnvParam template.
void BattleEnv::Params::ApplyMissionParam(const MissionEnvParam::Param& param, bool useBossIntro) {
  CameraX = param.DbData ? param.DbData->CameraX : param.CameraX;
  OverrideCameraX = true;
  CameraStartPosition = param.DbData ? param.DbData->CameraStartPosition : param.CameraStartPosition;
  RunBossCutScene = useBossIntro;
  UseCustomCameraRange = param.UseCustomCameraRange;
  CameraRange = param.CameraRange;
}

void BattleEnv::Init(const Params& param, Vis::Context& context, bool reinit) {
  bool isNew = !reinit || !BattleCamera;
  CutSceneActivityManager = std::make_unique<Lib::Act::ActivityManager>();
  parameters = param;
  LevelLength = param.LevelLength;
  if (isNew) {
    previousLight = std::exchange(Figure::Light, Light);  // Restored when this environment is destroyed.
    FindCameras();
    ListenToTouches();
  }
  touchHandler->CutScenes = CutSceneActivityManager.get();
  LeftObj->SetPosition({-LevelLength / 2, PathY()});
  RightObj->SetPosition({LevelLength / 2, PathY()});
  if (isNew) PlaceScenery();
  CutSceneContext.reset(
      new Vis::CutSceneContext{*cameraController, *BattleCamera, context.Session, context.BattleVis, *TouchManager});
  isInitialized = true;
}

void BattleEnv::FindCameras() {
  Ref<Camera> main;
  std::vector<Ref<Camera>> sceneryCameras;
  for (const Ref<Camera>& camera : Owner()->FindAllInChildren<Camera>()) {
    if (camera->Owner()->Tag == "MainCamera") main = camera;
    else sceneryCameras.push_back(camera);
  }

  // Each scenery camera renders its own layer. The main camera renders all remaining layers except those of the UI.
  uint32_t hiddenLayers = 0;
  for (std::string_view layer : {"Activity", "UI2", "UI_Top", "Disclaimer", "Restart", "Video", "UI", "Loading"}) {
    hiddenLayers |= 1u << Engine::LayerIndex(layer);
  }
  // The farthest camera renders first, so it clears the image with its colour. The others only clear the depth buffer.
  Ref<Camera> farthest = main;
  for (const Ref<Camera>& camera : sceneryCameras) {
    hiddenLayers |= camera->Mask();
    camera->Clear = Camera::Fill::Depth;
    if (camera->Order < farthest->Order) farthest = camera;
  }
  main->SetMask(main->Mask() & ~hiddenLayers);
  main->Clear = Camera::Fill::Depth;
  farthest->Clear = Camera::Fill::Color;

  BattleCamera = std::make_unique<BattleCam>(main, sceneryCameras);
  BattleCamera->CameraZoomLineInWorldTransform = ZoomLineTransform;
  BattleCamera->Horizon = HorizonTransform;
  BattleCamera->SetBounds(LeftObj, RightObj);
  CameraLimits& limits = BattleCamera->Limits;
  limits.UseCustomMinZoom = parameters.UseCustomCameraRange;
  limits.CustomMinZoomValue = parameters.CameraRange;
  limits.LeftSpace = LeftSummonerSpace;
  limits.RightSpace = RightSummonerSpace;
  limits.ZoomMax = MaxZoom;
  cameraController = std::make_unique<CameraController>(*BattleCamera);
}

void BattleEnv::ListenToTouches() {
  touchHandler = std::make_unique<BattleEnvHandler>(*BattleCamera, CanSwipe, CanZoom);
  TouchManager = std::make_unique<Vis::TouchManager>();
  TouchManager->TouchDownAction.Add<&BattleEnvHandler::OnTouchDown>(touchHandler.get());
  TouchManager->TouchUpAction.Add<&BattleEnvHandler::OnTouchUp>(touchHandler.get());
  TouchManager->TouchMoveAction.Add<&BattleEnvHandler::OnTouchMove>(touchHandler.get());
  TouchManager->ZoomGestureAction.Add<&BattleEnvHandler::OnZoom>(touchHandler.get());
  TouchManager->WheelAction.Add<&BattleEnvHandler::OnWheel>(touchHandler.get());
}

void BattleEnv::PlaceScenery() {
  Ref<Object> layers = Find("Layers");
  // Move the part of the scenery that was chosen for this battle to the middle of the field, which is at X = 0.
  float middleX = parameters.OverrideCameraX ? parameters.CameraX : BattleCamera->InitialPos.x;
  layers->SetX(layers->Position().x - middleX);
  for (const Ref<Library::ObjectList>& list : Owner()->FindAllInChildren<Library::ObjectList>())
    list->InstantiateRandom();

  StretchForeground();

  for (const Ref<EnvEffect>& effect : Owner()->FindAllInChildren<EnvEffect>()) effect->Run();

  // Remove scenery that is so far outside the field that it is never visible.
  float left = LeftObj->Position().x, right = RightObj->Position().x;
  for (const Ref<Engine::SpriteRenderer>& sprite : layers->FindAllInChildren<Engine::SpriteRenderer>()) {
    if (!sprite->Sprite) sprite->SetEnabled(false);
    if (!sprite->IsEnabled() || SpriteRendererCuller::IsVisible(sprite->WorldBounds(), left, right)) continue;
    if (Ref<Engine::Animator> animator = sprite->Owner()->FindInParents<Engine::Animator>())
      animator->SetEnabled(false);
    sprite->Owner()->Destroy();
  }
}

// Stretches the scenery in the foreground. It was drawn to frame a field of the usual length on a 16:9 screen. On
// longer fields, or if the camera can scroll further, it would otherwise hide the lane.
void BattleEnv::StretchForeground() {
  constexpr float UsualWidth = 20, UsualAspect = 16.f / 9;
  float fieldWidth = LevelLength + LeftSummonerSpace + RightSummonerSpace;
  auto getScrollRange = [&](float width, float aspect) {
    return std::max(0.f, width - (BattleCamera->Zoom() * 2 * aspect));
  };
  float extraScroll =
      std::max(0.f, getScrollRange(fieldWidth, BattleCamera->Aspect()) - getScrollRange(UsualWidth, UsualAspect));
  for (const Ref<ParallaxLayer>& layer : BattleCamera->Layers) {
    if (layer->Order != ParallaxLayer::OrderType::Fg0) continue;
    // The foreground has a speed above 1: it moves in the opposite direction to the camera, so it has to be wider.
    float scale = std::max(1.f, (fieldWidth + (extraScroll * (layer->Speed - 1))) / UsualWidth);
    layer->Container()->SetLocalScale({scale, 1, 1});
  }
}

// Extends the view behind each summoner, so that the whole figure is visible, including tails and fans.
void BattleEnv::MakeSpaceForSummoners() {
  constexpr float margin = 0.25f, maxSpace = 2.5f;  // `margin` leaves room for the breathing animation.
  if (!CutSceneContext->BattleVisual) return;       // There is no battle, only an environment.
  for (const Ref<Visual>& body : CutSceneContext->BattleVisual->Manager.VisualEntities()) {
    if (body->Type != VisType::Character) continue;
    for (const Ref<Engine::SpriteRenderer>& sprite : body->Owner()->FindAllInChildren<Engine::SpriteRenderer>()) {
      if (sprite->Layer == Engine::SortingLayer::AboveUnits) continue;  // Ignore the health bar.
      Rect bounds = sprite->WorldBounds();
      auto extendSpace = [=](float& space, float neededSpace) {
        space = std::max(space, std::min(neededSpace + margin, maxSpace));
      };
      extendSpace(LeftSummonerSpace, LeftObj->Position().x - bounds.Min().x);
      extendSpace(RightSummonerSpace, bounds.Max().x - RightObj->Position().x);
    }
  }
  BattleCamera->Limits.LeftSpace = LeftSummonerSpace;
  BattleCamera->Limits.RightSpace = RightSummonerSpace;
  StretchForeground();
}

void BattleEnv::SetInitialView() {
  MakeSpaceForSummoners();
  BattleCamera->ShowForeground(true);
  bool isCentered = parameters.CameraStartPosition == Db::CameraStartPosition::Center;
  std::shared_ptr<PreBattleModel> bossBattle =
      parameters.RunBossCutScene ? CutSceneContext->BattleSession->BattleParams() : nullptr;
  bool isBossNew =
      bossBattle && bossBattle->Mode == Battle::BattleModes::Pve && !IntrodactibleUnits::IsKnown(bossBattle->MissionId);
  if (isBossNew) IntrodactibleUnits::Add(bossBattle->MissionId);
  constexpr float seconds = 1;
  Lib::Act::Step firstStep;
  if (isBossNew) firstStep = CutScenes::BossLevelIntro(*CutSceneContext, *CutSceneActivityManager, isCentered);
  else if (isCentered) firstStep = CutScenes::InitialCameraToCenter(*CutSceneContext, seconds);
  else firstStep = CutScenes::InitialCameraToPlayer(*CutSceneContext, seconds);
  firstStep->CompleteAction.Add([] { Lib::Ui::Evt::Event{Lib::Ui::Evt::Types::BattleIntroFinished, ""}.Send(); });
  firstStep->Run(CutSceneActivityManager.get());
}

void BattleEnv::Frame() {
  if (!isInitialized) return;
  TouchManager->Update();
  BattleCamera->Update();
  CutSceneActivityManager->Update();
  touchHandler->Update();
  BattleCamera->Limits.LeftSpace = LeftSummonerSpace;
  BattleCamera->Limits.RightSpace = RightSummonerSpace;
  BattleCamera->Limits.ZoomMax = MaxZoom;
  StretchForeground();  // Depends on the zoom, which determines how far the camera can scroll.
}

void BattleEnv::Destroyed() {
  if (isInitialized) Figure::Light = previousLight;
}

float BattleEnv::PathY() const { return PathYTransform->Position().y; }
float BattleEnv::CharacterY() const { return CharYTopTransform->Position().y; }

void BattleEnv::SetCanSwipe(bool allowed) {
  CanSwipe = allowed;
  if (!touchHandler) return;
  touchHandler->CanSwipe = allowed;
  if (!allowed) touchHandler->StopSliding();
}

void BattleEnv::SetCanZoom(bool allowed) {
  CanZoom = allowed;
  if (touchHandler) touchHandler->CanZoom = allowed;
}

void BattleEnv::OnSummonerDestroyed(Visual& unit) {
  if (unit.Type == VisType::Character)
    CutScenes::ZoomToDestroyedSummoner(*CutSceneContext, unit)->Run(CutSceneActivityManager.get());
}

void BattleEnv::RunBenchmark(const EnvFlyThrough& flyThrough, float seconds, std::function<void()> onFinished) {
  CutScenes::BenchmarkFly(*cameraController, flyThrough, seconds, std::move(onFinished))
      ->Run(CutSceneActivityManager.get());
}

void BattleEnv::DeclareRequirements(Engine::TemplateRequirements& needs) const { needs.Child("Layers"); }

}  // namespace App::Vis
