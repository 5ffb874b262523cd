#include "battle/view/boss_intro.h"

#include <algorithm>
#include <cmath>

#include "battle/sim/battle_logic.h"
#include "battle/view/battle_env.h"
#include "battle/view/battle_visual.h"
#include "battle/view/boss_taunts.h"
#include "battle/view/cut_scenes.h"
#include "battle/view/sound_handler.h"
#include "engine/core/world.h"
#include "figure/bar.h"
#include "figure/projectile_visual.h"
#include "figure/prototype.h"
#include "figure/visual.h"
#include "kit/card_memory.h"
#include "motion/curves.h"
#include "motion/visual_utils.h"
#include "ui/event.h"
#include "ui/kv_ui_config.h"
#include "ui/ui_manager.h"

namespace App::Vis {

using namespace CutSceneUtils;
using Lib::Act::Activity;
constexpr auto Seen = Ui::KvUiConfig::DataKey::UnitIntros;
constexpr const char* Templates = "Prefabs/Battle/Env/CutScenes/";

bool IntrodactibleUnits::IsKnown(std::string_view id) {
  std::vector<std::string> known = Ui::Data::NewUnitsHelper::Load(Seen);
  return std::ranges::find(known, id) != known.end();
}

void IntrodactibleUnits::Add(std::string_view id) {
  std::vector<std::string> known = Ui::Data::NewUnitsHelper::Load(Seen);
  known.emplace_back(id);
  Ui::Data::NewUnitsHelper::Save(Seen, known);
}

namespace {

Ref<Visual> FindBoss(const CutSceneContext& context) {
  for (const Ref<Visual>& body : context.BattleVisual->Manager.VisualEntities()) {
    if (body->Type == VisType::Character && body->Side == Battle::CombatSide::Enemy) return body;
  }
  throw Error("a battle against a boss has no enemy summoner");
}

void ShowBar(const Ref<Visual>& boss, bool show) {
  Ref<Bar> bar = boss ? boss->GetAddon<Bar>() : nullptr;
  if (bar) show ? bar->Show() : bar->Hide();
}

// Whom the light falls on besides the unit: its prototype says whether that is who stands near it, everybody over
// there, or what it has thrown and at whom.
std::vector<Ref<Visual>> Others(const CutSceneContext& context, const Visual& unit) {
  constexpr float near = 3;
  std::vector<Ref<Visual>> others;
  const auto* with = unit.Prototype->GetCustomData("introWith");
  if (!with) return others;
  for (const Ref<Visual>& body : context.BattleVisual->Manager.VisualEntities()) {
    auto* shot = Engine::Cast<ProjectileVisual>(body.Get());
    if (with->Value == "shot") {
      if (!shot || shot->Shooter != &unit) continue;
      others.push_back(body);
      if (shot->Target) others.push_back(shot->Target);
      break;
    }
    if (body->Side == Battle::CombatSide::Enemy &&
        (with->Value == "all" || std::abs(body->Position - unit.Position) < near))
      others.push_back(body);
  }
  return others;
}

void Light(const std::vector<Ref<Visual>>& bodies, Engine::SortingLayer layer) {
  for (const Ref<Visual>& body : bodies) {
    if (body) Lib::Vis::Utils::AddSortingLayer(*body->Owner(), layer);
  }
}

// It stands behind the boss for as long as one needs to read his name, and goes when it is dark.
Step Backdrop(const CutSceneContext& context, Ref<Visual> boss, std::string scenery, std::vector<Ref<Visual>> lit,
              const Step& dark) {
  constexpr float time = 2.5f;
  lit.push_back(boss);
  Step step = Activity::New("BossIntroAnim");
  step->RunAction.Add([=, &camera = context.BattleCamera, battle = context.BattleVisual,
                       session = context.BattleSession, at = step.get()] {
    Ref<Engine::Object> scene = Engine::Instantiate(Engine::World::Current().Templates.Load(Templates + scenery));
    scene->Get<BossIntroController>()->Set(boss->Prototype->Id());
    Ref<Engine::Object> pivot = scene->Find("Pivot");  // The lower edge of the view, which is 2 high there.
    float x = boss->Owner()->Position().x - pivot->Find("Light")->LocalPosition().x * camera.Zoom();
    camera.SetPosition({x, camera.Position().y}, false);
    pivot->SetPosition({camera.Position().x, camera.MinCoords().y, 0});
    pivot->SetLocalScale(camera.Zoom());
    Lib::Vis::Utils::AddSortingLayer(*scene, Engine::SortingLayer::CutSceneFg);
    Light(lit, Engine::SortingLayer::CutSceneFg);
    for (Engine::Object* foremost : {scene->Find("Ribbon").Get(), boss->Owner()})
      Lib::Vis::Utils::AddSortingLayer(*foremost, Engine::SortingLayer::AboveUnits);
    battle->SoundHandler->OnIntroduced(*boss);
    Lib::Vis::Utils::SetSortingOrderOffsetBehind(*boss->Owner(), *scene, Lib::Vis::Utils::WithoutShadows);
    dark->CompleteAction.Add([=] {
      if (scene) scene->Destroy();
      Light(lit, Engine::SortingLayer::Default);
    });
    Engine::Animate(nullptr, time, [](float) {})->Then([=, self = at->shared_from_this()] {
      if (!session) return;  // The player has left.
      session->Resume();
      if (boss) boss->SetAnimatorSpeed(1);
      self->Finished = true;
    });
  });
  return step;
}

// The hand of cards and the trees in front are back.
Step ShowAll(const CutSceneContext& context) {
  Step show = DisplayUi(true);
  show->RunAction.Add([&camera = context.BattleCamera] { camera.ShowFront(true); });
  return show;
}

Step SayThatItIsOver(Step last) {
  last->CompleteAction.Add([] { Lib::Ui::Evt::Event{Lib::Ui::Evt::Types::BossIntroFinished, ""}.Send(); });
  return last;
}

void Play(const CutSceneContext& context, Lib::Act::ActivityManager& manager, Ref<Visual> boss, float zoom) {
  CameraController& camera = context.CameraController;
  Vector3 before = context.BattleCamera.Position();
  Vector3 there = boss->Owner()->Position();
  there.x += 0.08f * context.BattleCamera.Size().x;
  there.y = before.y;
  Ref<Engine::Object> curve = Engine::World::Current().Templates.Load(
      std::string(Templates) +
      (boss->ExtraBig ? "BossIntroCutScene_CamZoomBigCharacter" : "BossIntroCutScene_CamZoomNormalCharacter"));
  const Engine::Curve& zooming = curve->Get<Lib::Vis::AnimCurve>()->Curve;
  boss->SetAnimatorSpeed(0.1f);

  // One mustn't see where the world ends, so a part of the way comes while the camera gets closer.
  float end = context.BattleCamera.Limits.XMax(),
        closerBy = -zooming.Keys.back().Value * context.BattleCamera.Main()->Aspect();
  there.x = std::min(there.x, end + closerBy);
  Vector3 firstThere(std::min(there.x, end), there.y);

  Step skip = Skip(), pan = MoveCameraTo(camera, firstThere, 1, false), closer = ZoomCamera(camera, zooming);
  pan->SetNext(EnableInput(context, false), RotateCameraBy(camera, 4, 0.3f),
               MoveCameraBy(camera, there - firstThere + Vector3(0, 0.3f), 0.8f), closer);
  pan->CompleteAction.Add([skip] { skip->Finished = true; });
  Step dark = DimEnv(0, 1, 0.2f, false);
  dark->CompleteAction.Add([boss] { ShowBar(boss, true); });
  closer->SetNext(Backdrop(context, boss, "BossIntroBG1", {}, dark))
      ->SetNext(dark)
      ->SetNext(RotateCameraBy(camera, -4, 0.0001f))
      ->SetNext(SetCameraZoom(camera, zoom, 0.001f))
      ->SetNext(MoveCameraTo(camera, before, 0.001f, true))
      ->SetNext(ShowAll(context))
      ->SetNext(DimEnv(1, 0, 0.2f, true))
      ->SetNext(SayThatItIsOver(EnableInput(context, true)));

  // The battle goes on before the hand of cards is back, and with it the pause, which mustn't end with this scene.
  Step darkAtOnce = DimEnv(0, 1, 0.2f, false);
  darkAtOnce->CompleteAction.Add([session = context.BattleSession, boss] {
    ShowBar(boss, true);
    session->Resume();
    if (boss) boss->SetAnimatorSpeed(1);
  });
  skip->SetSkip(Wait(0.1f))
      ->SetNext(darkAtOnce)
      ->SetNext(MoveCameraTo(camera, before, 0.0001f, false))
      ->SetNext(ShowAll(context))
      ->SetNext(DimEnv(1, 0, 0.2f, true))
      ->SetNext(SayThatItIsOver(EnableInput(context, true)));
  skip->Run(&manager);
  pan->Run(&manager);
}

}  // namespace

Step CutScenes::BossLevelIntro(const CutSceneContext& context, Lib::Act::ActivityManager& manager, bool isCentered) {
  Ref<Visual> boss = FindBoss(context);
  auto zoom = std::make_shared<float>(0);
  Step hide = DisplayUi(false),
       home = isCentered ? InitialCameraToCenter(context, 0.001f) : InitialCameraToPlayer(context, 0.001f);
  hide->RunAction.Add([&context] {
    context.BattleSession->Pause(true);
    context.BattleCamera.ShowFront(false);
  });
  home->RunAction.Add([=, &camera = context.BattleCamera] {
    *zoom = camera.Zoom();
    ShowBar(boss, false);
  });
  home->CompleteAction.Add(
      [=, &context, &manager] { Play(context, manager, boss, isCentered ? context.BattleCamera.Zoom() : *zoom); });
  hide->SetNext(home);
  return hide;
}

static void CloseUp(const CutSceneContext& context, Lib::Act::ActivityManager& manager, const Ref<Visual>& unit) {
  CameraController& camera = context.CameraController;
  BattleEnv& place = *context.BattleVisual->Context.Env;
  // It may shake at this moment. That isn't where it comes back to.
  Vector3 before = context.BattleCamera.Position();
  float zoom = std::max(context.BattleCamera.Zoom(), context.BattleCamera.Limits.ZoomMax);
  bool couldSwipe = place.IsSwipeAllowed();

  // One mustn't see where the world ends, neither on the way nor there.
  constexpr float near = 1.7f, tilt = 4;
  const CameraLimits& limits = context.BattleCamera.Limits;
  float first = std::clamp(unit->Position, limits.XMin(), limits.XMax());
  float nearer = (zoom - near) * context.BattleCamera.Aspect() - 0.15f;
  Vector3 there(std::clamp(unit->Position, limits.XMin() - nearer, limits.XMax() + nearer),
                unit->Owner()->Position().y + 0.75f * near);
  context.BattleSession->Pause(true);
  unit->SetAnimatorSpeed(0.3f);
  place.SetCanSwipe(false);
  context.BattleCamera.ShowFront(false);
  for (const Ref<Visual>& body : context.BattleVisual->Manager.VisualEntities()) ShowBar(body, false);

  Step hide = DisplayUi(false), pan = MoveCameraTo(camera, {first, before.y}, 0.1f, false),
       closer = SetCameraZoom(camera, near, 0.25f);
  Step dark = DimEnv(0, 1, 0.1f, false), back = EnableInput(context, true);
  back->CompleteAction.Add([env = Ref(&place), couldSwipe] {
    if (env) env->SetCanSwipe(couldSwipe);
  });
  hide->SetNext(pan);
  pan->SetNext(EnableInput(context, false), RotateCameraBy(camera, tilt, 0.25f),
               MoveCameraTo(camera, there, 0.25f, false), closer);
  closer->SetNext(Backdrop(context, unit, "BossIntroBG2", Others(context, *unit), dark))
      ->SetNext(dark)
      ->SetNext(RotateCameraBy(camera, -tilt, 0.0001f))
      ->SetNext(SetCameraZoom(camera, zoom, 0.001f))
      ->SetNext(MoveCameraHome(camera, before.x, 0.001f))
      ->SetNext(ShowAll(context))
      ->SetNext(DimEnv(1, 0, 0.1f, true))
      ->SetNext(back);
  hide->Run(&manager);
}

void CutScenes::IntroduceUnit(const CutSceneContext& context, Lib::Act::ActivityManager& manager, Visual& unit) {
  constexpr float arrival = 1.2f;  // Seconds, until one sees it and it has made its first steps.
  const auto* intro = unit.Prototype ? unit.Prototype->GetCustomData("intro") : nullptr;
  if (!intro || intro->Value != "true" || unit.Side != Battle::CombatSide::Player ||
      context.BattleSession->BattleMode() != Battle::BattleModes::Pve)
    return;
  std::string id = unit.Prototype->Id();
  if (IntrodactibleUnits::IsKnown(id)) return;
  Engine::Animate(unit.Owner(), arrival, [](float) {
  })->Then([&context, &manager, session = context.BattleSession, id, entity = unit.Id, body = Ref(&unit)] {
    if (!session) return;  // The player has left, and the place is gone with the battle.
    Ref<Lib::Ui::ITutorial> tutorial = Lib::Ui::UiManager::Current()->Tutorial;
    bool isFree = manager.Activities.empty() && !session->IsPaused() && !session->BattleLogic()->IsDecided() &&
                  !context.BattleVisual->UiGame->ExistsSpellCancel() && !(tutorial && tutorial->IsTeaching());
    bool isAlive = body && body->IsActive() && body->Id == entity && body->Health > 0;
    if (!isFree || !isAlive || IntrodactibleUnits::IsKnown(id)) return;  // Another time.
    IntrodactibleUnits::Add(id);
    CloseUp(context, manager, body);
  });
}

}  // namespace App::Vis
