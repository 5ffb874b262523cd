#include "battle/view/boss_intro.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "battle/sim/battle_logic.h"
#include "battle/view/battle_env.h"
#include "battle/view/battle_visual.h"
#include "battle/view/boss_taunts.h"
#include "battle/view/cut_scenes.h"
#include "battle/view/dim_bg.h"
#include "battle/view/parallax.h"
#include "battle/view/sound_handler.h"
#include "battle/view/speech_bubble.h"
#include "engine/core/layers.h"
#include "engine/core/world.h"
#include "engine/draw/sprite_renderer.h"
#include "figure/bar.h"
#include "figure/defs.h"
#include "figure/prototype.h"
#include "figure/visual.h"
#include "motion/curves.h"
#include "motion/visual_utils.h"
#include "ui/event.h"
#include "ui/kv_ui_config.h"
#include "ui/ui_manager.h"
#include "ui_common/card_memory.h"

namespace App::Vis {

using namespace CutSceneUtils;
using Lib::Act::Activity;
constexpr auto KnownUnitsKey = Ui::KvUiConfig::DataKey::UnitIntros;
constexpr const char* CutSceneFolder = "Prefabs/Battle/Env/CutScenes/";
constexpr float ReferenceAspect = 16 / 9.f;

bool IntrodactibleUnits::IsKnown(std::string_view id) {
  std::vector<std::string> known = Ui::Data::NewUnitsHelper::Load(KnownUnitsKey);
  return std::ranges::find(known, id) != known.end();
}

void IntrodactibleUnits::Add(std::string_view id) {
  std::vector<std::string> known = Ui::Data::NewUnitsHelper::Load(KnownUnitsKey);
  known.emplace_back(id);
  Ui::Data::NewUnitsHelper::Save(KnownUnitsKey, known);
}

void CutScenes::ResumeBattle(IBattleSession& session) {
  session.Pause(/*logicOnly*/ true);  // Resume restores the mission's speed, but only after a pause.
  session.Resume();
}

namespace {

float AspectDeficit(const BattleCam& camera) { return std::max(0.f, ReferenceAspect - camera.Aspect()); }

Ref<Visual> FindBoss(const CutSceneContext& context) {
  for (const Ref<Visual>& body : context.BattleVisual->Manager.VisualEntities()) {
    if (body->Type == VisType::Character && body->Side == Battle::CombatSide::Enemy) return body;
  }
  throw Error("Can't introduce the boss: the battle has no enemy summoner");
}

void ShowBar(const Ref<Visual>& body, bool show) {
  Ref<Bar> bar = body ? body->GetAddon<Bar>() : nullptr;
  if (!bar) return;
  if (show) bar->Show();
  else bar->Hide();
}

// Puts the dark backdrop in front of the battle, the ribbon with the name in front of the backdrop, and the body being
// introduced in front of both. The backdrop hides all other bodies, because there is no room for another whole body,
// and part of one would look like a bug.
void SetSortingLayers(Engine::Object& backdrop, Visual& boss) {
  using Lib::Vis::Utils;
  Utils::AddSortingLayer(backdrop, Engine::SortingLayer::Units);
  for (Engine::Object* object : {backdrop.Find("Edge").Get(), backdrop.Find("Ribbon").Get(), boss.Owner()}) {
    if (object) Utils::AddSortingLayer(*object, Engine::SortingLayer::CutSceneFg);
  }
  Utils::SetSortingOrderOffsetBehind(*boss.Owner(), backdrop, Utils::WithoutShadows);
}

// Adapts the backdrop to the screen's aspect ratio. The boss appears larger on wider screens, so it needs more room. On
// narrow screens, the ribbon with the name moves up. The numbers were chosen for the widest bodies, Lord Rumble and the
// Dragon, on screens from 960x1050 to 1600x720.
void ArrangeBackdrop(Engine::Object& pivot, const BattleCam& camera, const Visual& boss) {
  float aspectDeficit = AspectDeficit(camera);
  float aspectExcess = std::max(0.f, camera.Aspect() - ReferenceAspect);
  // Negative values move the light to the left, and the boss with it: the camera moves until the light is behind the
  // boss.
  float shift = (std::max(0.f, aspectDeficit - 0.3f) * 0.55f) - (aspectExcess / 2);
  // Very big bosses need more room, except on narrow screens.
  if (boss.ExtraBig) shift -= std::max(0.f, 0.25f - aspectDeficit);
  for (std::string_view name : {"Light", "Rays", "Edge"}) {
    if (Ref<Engine::Object> part = pivot.Find(name)) part->SetLocalX(part->LocalPosition().x + shift);
  }
  Ref<Engine::Object> ribbon = pivot.Find("Ribbon");
  ribbon->SetLocalY(ribbon->LocalPosition().y + std::min(aspectDeficit * 2.5f, 0.45f));
}

// Shows the backdrop with the name for as long as it takes to read it. The backdrop is removed at the end of the
// `fadeOut` step, when the screen is black.
Step ShowBackdrop(const CutSceneContext& context, Ref<Visual> boss, std::string templateName, const Step& fadeOut) {
  constexpr float readingTime = 2.5f, moveTime = 0.25f;
  Step step = Activity::New("BossIntroAnim");
  step->RunAction.Add([=, &camera = context.BattleCamera, battle = context.BattleVisual,
                       session = context.BattleSession, activity = step.get()] {
    Ref<Engine::Object> backdrop =
        Engine::Instantiate(Engine::World::Current().Templates.Load(CutSceneFolder + templateName));
    backdrop->Get<BossIntroController>()->Set(boss->Prototype->Id());
    // The pivot is at the lower edge of the view. In its local coordinates, the view is 2 units high.
    Ref<Engine::Object> pivot = backdrop->Find("Pivot");
    pivot->SetLocalScale(camera.Zoom());
    ArrangeBackdrop(*pivot, camera, *boss);
    float startX = camera.Position().x;
    float endX =
        boss->Owner()->Position().x + boss->LaneOffset() - pivot->Find("Light")->LocalPosition().x * camera.Zoom();
    auto moveCamera = [=, &camera](float t) {
      camera.SetPosition({Lerp(startX, endX, t), camera.Position().y}, /*useLimits*/ false);
      pivot->SetPosition({camera.Position().x, camera.MinCoords().y, 0});
    };
    moveCamera(0);
    Engine::Animate(pivot.Get(), moveTime, moveCamera);
    SetSortingLayers(*backdrop, *boss);
    battle->SoundHandler->OnIntroduced(*boss);
    fadeOut->CompleteAction.Add([=] {
      if (backdrop) backdrop->Destroy();
      if (boss) Lib::Vis::Utils::AddSortingLayer(*boss->Owner(), Engine::SortingLayer::Default);
    });
    Engine::Animate(nullptr, readingTime, [](float) {})->Then([=, self = activity->shared_from_this()] {
      if (!session) return;  // The player has left the battle.
      CutScenes::ResumeBattle(*session);
      if (boss) boss->SetSlowMotion(1);
      self->Finished = true;
    });
  });
  return step;
}

// Shows the HUD and the foreground again. The dark overlay moves to the foreground's layer, so that the foreground
// fades in with everything else.
Step ShowHudAndForeground(const CutSceneContext& context) {
  Step show = DisplayUi(true);
  show->RunAction.Add([&camera = context.BattleCamera] {
    camera.ShowForeground(true);
    if (auto overlay = Engine::World::Current().Get<DimBg>()) overlay->Owner()->Layer = Engine::LayerIndex("Fg0");
  });
  return show;
}

// Moves the camera back while the screen is dark. The durations are so short that the camera jumps. `seconds` is the
// duration of the fade-in that follows. Returns the last step.
Step ReturnCamera(const CutSceneContext& context, const Step& fadeOut, float x, float zoom, float seconds) {
  CameraController& camera = context.CameraController;
  return fadeOut->SetNext(SetCameraRotation(camera, 0, 0.0001f))
      ->SetNext(SetCameraZoom(camera, zoom, 0.001f))
      ->SetNext(MoveCameraHome(camera, x, 0.001f))
      ->SetNext(ShowHudAndForeground(context))
      ->SetNext(DimEnv(1, 0, seconds, /*destroyAfter*/ true))
      ->SetNext(EnableInput(context, true));
}

void NotifyWhenFinished(const Step& lastStep) {
  lastStep->CompleteAction.Add([] { Lib::Ui::Evt::Event{Lib::Ui::Evt::Types::BossIntroFinished, ""}.Send(); });
}

// Returns the bounds of a layer's main image, which is the widest one. Smaller images are rocks and trees. Stretched
// images are ignored, because they only fill the area around the main image.
Rect GetMainImageBounds(const ParallaxLayer& layer) {
  Rect mainImage;
  for (const Ref<Engine::SpriteRenderer>& sprite : layer.Container()->FindAllInChildren<Engine::SpriteRenderer>()) {
    bool isStretched = sprite->Size != Vector2();  // A size of 0 means the sprite's own size.
    Rect bounds = sprite->WorldBounds();
    if (!isStretched && bounds.width > mainImage.width) mainImage = bounds;
  }
  return mainImage;
}

// Returns the largest X coordinate that the camera can have, after zooming in, without showing the end of the scenery.
float GetMaxCameraX(const BattleCam& camera, float zoomInBy) {
  constexpr float tiltMargin = 0.07f;  // A margin for the tilted camera, relative to half the height of the view.
  float cameraX = camera.Position().x, maxDistance = std::numeric_limits<float>::max();
  for (const Ref<ParallaxLayer>& layer : camera.Layers) {
    if (layer->Order >= ParallaxLayer::OrderType::Fg0) continue;  // The foreground is hidden.
    // A camera's zoom is half the height of its view.
    float halfHeight = layer->Camera ? layer->Camera->Size - zoomInBy * layer->ZoomFactor() : camera.Zoom() - zoomInBy;
    float halfWidth = halfHeight * (camera.Aspect() + tiltMargin);
    Rect mainImage = GetMainImageBounds(*layer);
    bool fillsView = mainImage.width > camera.Size().x;
    if (!fillsView) continue;  // At least one end of the image is always visible, so it doesn't limit the camera.
    float hiddenWidth = std::max(0.f, mainImage.Max().x - (cameraX + halfWidth));  // To the right of the view.
    // With a speed of 0.5, for example, the layer only scrolls half as far as the camera moves.
    maxDistance = std::min(maxDistance, hiddenWidth / layer->Speed);
  }
  return cameraX + maxDistance;
}

// How far the camera is above the boss's feet at the end of the introduction, relative to half the height of the view.
constexpr float CameraHeight = 0.4f;

// Returns how the zoom changes during the introduction. On wider screens, the camera is already closer, so it zooms in
// less. The boss's head always stays visible.
Engine::Curve CreateZoomCurve(const BattleCam& camera, Visual& boss) {
  const char* templateName =
      boss.ExtraBig ? "BossIntroCutScene_CamZoomBigCharacter" : "BossIntroCutScene_CamZoomNormalCharacter";
  Ref<Engine::Object> curveTemplate =
      Engine::World::Current().Templates.Load(std::string(CutSceneFolder) + templateName);
  constexpr float spaceAboveHead = 0.3f;
  float bossHeight = boss.Poi(Defs::Poi::TopCenter)->Position().y - boss.Owner()->Position().y;
  // The zoom is half the height of the view, so the upper edge of the view is (1 + CameraHeight) * zoom above the feet.
  float minZoom = (bossHeight + spaceAboveHead) / (1 + CameraHeight);
  Engine::Curve zoomCurve = curveTemplate->Get<Lib::Vis::AnimCurve>()->Curve;
  float usualZoomInBy = -zoomCurve.Keys.back().Value;
  float maxFactor = std::max(0.1f, camera.Zoom() - minZoom) / usualZoomInBy;
  float factor = std::min(ReferenceAspect / camera.Aspect(), maxFactor);
  for (Engine::Curve::Key& key : zoomCurve.Keys) {
    for (float* value : {&key.Value, &key.InSlope, &key.OutSlope}) *value *= factor;
  }
  return zoomCurve;
}

// Defines what happens if the player skips the introduction. Resumes the battle before the HUD returns. Otherwise, the
// player could open the pause menu, and the end of the cut scene would resume the battle behind it.
void AddStepsAfterSkip(const CutSceneContext& context, const Step& skip, const Ref<Visual>& boss, float cameraX) {
  Step fadeOut = DimEnv(0, 1, 0.2f, /*destroyAfter*/ false);
  fadeOut->CompleteAction.Add([session = context.BattleSession, boss] {
    ShowBar(boss, true);
    session->Resume();
    if (boss) boss->SetSlowMotion(1);
  });
  skip->SetSkip(Wait(0.1f))->SetNext(fadeOut);
  NotifyWhenFinished(ReturnCamera(context, fadeOut, cameraX, context.BattleCamera.Zoom(), 0.2f));
}

void PlayBossIntro(const CutSceneContext& context, Lib::Act::ActivityManager& manager, Ref<Visual> boss,
                   float finalZoom) {
  CameraController& cameraController = context.CameraController;
  const BattleCam& camera = context.BattleCamera;
  Vector3 initialPosition = context.BattleCamera.Position();
  Vector3 target = boss->Owner()->Position();
  target.x += 0.08f * context.BattleCamera.Size().x;
  target.y = initialPosition.y;
  Engine::Curve zoomCurve = CreateZoomCurve(camera, *boss);
  boss->SetSlowMotion(0.1f);

  // The end of the scenery must not be visible, so the camera can't pan all the way to the target. It moves the last
  // part of the way while it zooms in, because a closer view shows less of the scenery. std::max keeps the boss in
  // view.
  float zoomInBy = -zoomCurve.Keys.back().Value;
  target.x =
      std::max(std::min(target.x, GetMaxCameraX(camera, zoomInBy)), camera.Limits.XMax() + zoomInBy * camera.Aspect());
  Vector3 panTarget(std::min(target.x, GetMaxCameraX(camera, 0)), target.y);

  Step skip = Skip();
  Step pan = MoveCameraTo(cameraController, panTarget, 1, /*useLimits*/ false);
  Step approach = ZoomCamera(cameraController, zoomCurve);
  approach->UpdateAction.Add(
      [=, &camera = context.BattleCamera, initialZoom = camera.Zoom(), feet = boss->Owner()->Position().y] {
        float progress = (initialZoom - camera.Zoom()) / zoomInBy;
        float closeY = feet + CameraHeight * camera.Zoom();
        camera.SetPosition({Lerp(panTarget.x, target.x, progress), Lerp(camera.HomeY(), closeY, progress)},
                           /*useLimits*/ false);
      });
  pan->SetNext(EnableInput(context, false), RotateCameraBy(cameraController, 4, 0.3f), approach);
  pan->CompleteAction.Add([skip] { skip->Finished = true; });  // From now on, the player can't skip the introduction.
  Step fadeOut = DimEnv(0, 1, 0.2f, /*destroyAfter*/ false);
  fadeOut->CompleteAction.Add([boss] { ShowBar(boss, true); });
  approach->SetNext(ShowBackdrop(context, boss, "BossIntroBG1", fadeOut))->SetNext(fadeOut);
  NotifyWhenFinished(ReturnCamera(context, fadeOut, initialPosition.x, finalZoom, 0.2f));

  AddStepsAfterSkip(context, skip, boss, initialPosition.x);
  skip->Run(&manager);
  pan->Run(&manager);
}

}  // namespace

Step CutScenes::BossLevelIntro(const CutSceneContext& context, Lib::Act::ActivityManager& manager, bool isCentered) {
  Ref<Visual> boss = FindBoss(context);
  auto initialZoom = std::make_shared<float>(0);
  Step hideHud = DisplayUi(false);
  Step showInitialView = isCentered ? InitialCameraToCenter(context, 0.001f) : InitialCameraToPlayer(context, 0.001f);
  hideHud->RunAction.Add([&context] {
    context.BattleSession->Pause(/*logicOnly*/ true);
    context.BattleCamera.ShowForeground(false);
    context.BattleVisual->SoundHandler->OnBossEnters();
  });
  showInitialView->RunAction.Add([=, &camera = context.BattleCamera] {
    *initialZoom = camera.Zoom();  // The view is a little wider now than at the end of this step.
    ShowBar(boss, false);
  });
  showInitialView->CompleteAction.Add([=, &context, &manager] {
    // A centred view is already as wide as the limits allow. Other views become a little wider after the introduction.
    float finalZoom = isCentered ? context.BattleCamera.Zoom() : *initialZoom;
    PlayBossIntro(context, manager, boss, finalZoom);
  });
  hideHud->SetNext(showInitialView);
  return hideHud;
}

void CutScenes::CloseUp(const CutSceneContext& context, Lib::Act::ActivityManager& manager, const Ref<Visual>& unit) {
  CameraController& cameraController = context.CameraController;
  BattleEnv& battleEnv = *context.BattleVisual->Context.Env;
  // The camera may be shaking, so only its X coordinate is restored later, with a zoom that is within the limits.
  Vector3 initialPosition = context.BattleCamera.Position();
  float finalZoom = std::max(context.BattleCamera.Zoom(), context.BattleCamera.Limits.ZoomMax);
  bool couldSwipe = battleEnv.IsSwipeAllowed();

  // The end of the scenery must never be visible. These zoom values show the whole Golem beside its name or, for extra
  // big units, the whole Dragon, on screens from 960x1050 to 1600x720.
  float aspectFactor = 1 + std::min(AspectDeficit(context.BattleCamera) * 0.6f, 0.25f);
  float closeZoom = std::min((unit->ExtraBig ? 2.4f : 1.7f) * aspectFactor, finalZoom);
  const CameraLimits& limits = context.BattleCamera.Limits;
  float panX = std::clamp(unit->Position, limits.XMin(), limits.XMax());
  // The close view is narrower, so the camera can move further to the sides.
  constexpr float margin = 0.15f;
  float extraRange = std::max(0.f, (finalZoom - closeZoom) * context.BattleCamera.Aspect() - margin);
  // The zoom is half the height of the view, so the unit's feet are near the lower edge.
  Vector3 target(std::clamp(unit->Position, limits.XMin() - extraRange, limits.XMax() + extraRange),
                 unit->Owner()->Position().y + 0.75f * closeZoom);
  unit->SetSlowMotion(0.3f);
  battleEnv.SetCanSwipe(false);
  context.BattleCamera.ShowForeground(false);
  for (const Ref<Visual>& body : context.BattleVisual->Manager.VisualEntities()) ShowBar(body, false);
  for (const Ref<BattleSpeechBubble>& bubble : Engine::World::Current().GetAll<BattleSpeechBubble>())
    bubble->Owner()->Destroy();

  Step hideHud = DisplayUi(false);
  Step pan = MoveCameraTo(cameraController, {panX, initialPosition.y}, 0.1f, /*useLimits*/ false);
  Step approach = CutScenes::MoveCameraToUnit(context, target, closeZoom, 0.25f);
  Step fadeOut = DimEnv(0, 1, 0.1f, /*destroyAfter*/ false);
  hideHud->SetNext(pan);
  pan->SetNext(EnableInput(context, false), RotateCameraBy(cameraController, 4, 0.25f), approach);
  approach->SetNext(ShowBackdrop(context, unit, "BossIntroBG2", fadeOut))->SetNext(fadeOut);
  fadeOut->CompleteAction.Add([battle = Ref(context.BattleVisual)] {
    if (!battle) return;
    for (const Ref<Visual>& body : battle->Manager.VisualEntities()) {
      if (body->PermanentBar && !body->IsDead()) ShowBar(body, true);
    }
  });
  ReturnCamera(context, fadeOut, initialPosition.x, finalZoom, 0.1f)
      ->CompleteAction.Add([env = Ref(&battleEnv), couldSwipe] {
        if (env) env->SetCanSwipe(couldSwipe);
      });
  hideHud->Run(&manager);
}

}  // namespace App::Vis
