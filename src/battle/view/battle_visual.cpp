#include "battle/view/battle_visual.h"

#include <algorithm>
#include <cmath>

#include "battle/sim/battle_logic.h"
#include "battle/sim/manual_targeting.h"
#include "battle/sim/processors/target_memory.h"
#include "battle/skills/filters.h"
#include "battle/view/battle_cache.h"
#include "battle/view/battle_env.h"
#include "battle/view/battle_factory.h"
#include "battle/view/battle_handler.h"
#include "battle/view/crowd_layout.h"
#include "battle/view/fighter_layout.h"
#include "battle/view/sound_handler.h"
#include "data/data.h"
#include "engine/core/world.h"
#include "figure/projectile_visual.h"
#include "services/analytics_manager.h"
#include "ui/ui_manager.h"

namespace App::Vis {

using Engine::World;

void BattleVisualManager::Add(Visual& view) {
  views.emplace_back(&view);
  view.OnAdd();
}

bool BattleVisualManager::Remove(Visual& view) {
  auto found = std::ranges::find(views, &view);
  bool wasFound = found != views.end();
  if (wasFound) views.erase(found);
  view.Destroy();
  return wasFound;
}

void BattleVisualManager::RemoveAll() {
  for (const Ref<Visual>& view : std::exchange(views, {})) {
    if (view) view->Destroy();
  }
}

BattleVisual::BattleVisual(Ref<IBattleSession> session, Ref<IEffectManager> effects)
    : Effects(effects),
      UiGame(Lib::Ui::UiManager::Current()->GetController<IBattleHud>()),
      Factory(std::make_unique<BattleFactory>(Context)) {
  Context.Session = session;
  Context.BattleVis = this;
}

BattleVisual::~BattleVisual() = default;

Engine::Coroutine BattleVisual::Load(bool reinit) {
  IBattleSession& session = *Context.Session;
  Ref<Engine::Object> sounds = World::Current().Templates.Load("Prefabs/Snd/BattleSoundDefs");
  SoundHandler = std::make_unique<Vis::SoundHandler>(sounds ? sounds->Get<Lib::Snd::SoundDef>() : nullptr);
  Context.Sounds = {SoundHandler.get(), SoundHandler.get()};
  session.LoadStepAction(25);
  co_await Engine::NextFrame();

  session.LoadStepAction(30);
  LoadEnv(reinit);
  EnableTouch(false);
  session.LoadStepAction(45);
  co_await Engine::NextFrame();

  Context.Effects = Effects;
  if (BattleCache* cache = session.BattleCache()) {
    co_await cache->Pool(session);
    Factory->UnitSizes = cache->UnitSizes;
    Factory->UnitSizes.Sort();
  }
  session.LoadStepAction(75);
  Picker = std::make_unique<BattleEnvPicker>(Context.Env->BattleCamera->Main(), Manager);
  Picker->VisualFilter = [](const Visual& view) { return view.HasManualPerkActive; };
  EnableTouch(true);
  WatchFrameRate();
  isLoaded = true;
}

void BattleVisual::WatchFrameRate() {
  using Lib::Ui::Evt::Types;
  frameRate.ListenToEvents({Types::BattleLoaded}, {Types::BattleQuit, Types::BattleFinished},
                           [this](const FrameRateMonitor::Result& measured) {
                             if (measured.Time <= FrameRateMonitor::MinimumMeasuredTimeRequired) return;
                             AnalyticsManager::Instance().TrackBattlePerformance(
                                 Context.Session->BattleParams()->MissionId, measured.AverageFps);
                           });
}

// If the previous battle of the tutorial took place in the same environment, that is reused as it is.
void BattleVisual::LoadEnv(bool reinit) {
  IBattleSession& session = *Context.Session;
  const Battle::LevelConfig& level = session.BattleConfig()->Level;
  BattleEnv::Params params;
  params.EnvToLoad = level.EnvironmentId;
  params.LevelLength = float(level.Distance);
  if (session.CurrentMission()) {
    Ref<Engine::Object> missionParams = World::Current().Templates.Load("Prefabs/Battle/Env/MissionEnvParam");
    Ref<MissionEnvParam> missions = missionParams ? missionParams->Get<MissionEnvParam>() : nullptr;
    const MissionEnvParam::Param* missionParam = missions ? missions->Find(level.EnvMissionId) : nullptr;
    if (missions && !missionParam) missionParam = missions->Find("default");
    if (!missionParam) throw Error("Prefabs/Battle/Env/MissionEnvParam has no entry \"default\"");
    MissionEnvParam::Param mission = *missionParam;
    if (!mission.DbData) mission.DbData = session.BattleConfig()->Data.Env.MissionEnvironments.Find(level.EnvMissionId);
    params.ApplyMissionParam(mission, missions->UsesBossCutScene(level.EnvMissionId));
  }

  Ref<BattleEnv> env = World::Current().Get<BattleEnv>();
  if (env && env->Name != params.EnvToLoad) {
    env->Owner()->DestroyNow();
    env = nullptr;
  }
  bool isReused = bool(env);
  if (!env) {
    const std::string fallback = "Env_01_a_forest";
    Ref<Engine::Object> envTemplate = Factory->LoadEnv(params.EnvToLoad);
    if (!envTemplate) envTemplate = Factory->LoadEnv(fallback);
    if (!envTemplate)
      throw Error("Can't load the environment \"" + params.EnvToLoad + "\" or its replacement \"" + fallback + "\"");
    session.LoadStepAction(35);
    env = Factory->CreateEnv(envTemplate);
    session.LoadStepAction(40);
  }
  Context.Env = env;
  env->Init(params, Context, reinit && isReused);
}

void BattleVisual::EnableTouch(bool enable) {
  if (Context.Env) Context.Env->TouchManager->Enabled = enable;
  if (Picker) Picker->Enabled = enable;
}

namespace {

struct TargetPosition {
  float LogicX, VisualX;
};

// Returns the positions of all units that the spell can affect.
std::vector<TargetPosition> FindTargetPositions(const Battle::ComponentLookup& lookup, const Battle::EffectStats& spell,
                                                Battle::CombatSide caster) {
  constexpr float everywhere = 1000;
  Battle::CombatSide attackingSide = spell.Friendly ? Battle::FlipSide(caster) : caster;
  std::vector<TargetPosition> positions;
  for (int unit : lookup.TargetMemory->GetAllTargetsFor(attackingSide, 0, everywhere, Battle::Skills::unitOnly.get())) {
    if (!lookup.Visual.Has(unit)) continue;
    const auto& body = static_cast<const Visual&>(*lookup.Visual[unit]);
    positions.push_back({body.Position, body.Position + body.LaneOffset()});
  }
  return positions;
}

// Converts a position on the screen to one in the simulation, or back. Of the units that are in range at `position`, as
// many as possible have to be in range at the result, which is as close to `position` as it can be.
float ConvertPosition(float position, float range, std::vector<TargetPosition> targets, float TargetPosition::*from,
                      float TargetPosition::*to) {
  // `margin` makes sure that a unit is still reached if it steps back a little.
  constexpr float margin = 0.1f, rounding = 0.001f;
  std::erase_if(targets, [&](const TargetPosition& target) { return std::abs(target.*from - position) >= range; });
  float maxDistance = range - margin, bestPosition = position;
  auto countTargets = [&](float candidate) {
    return std::ranges::count_if(
        targets, [&](auto& target) { return std::abs(target.*to - candidate) < maxDistance + rounding; });
  };
  auto mostTargets = countTargets(position);
  for (const TargetPosition& target : targets) {
    for (float candidate : {target.*to - maxDistance, target.*to + maxDistance}) {
      auto reachedTargets = countTargets(candidate);
      bool isCloser = std::abs(candidate - position) < std::abs(bestPosition - position);
      bool isBetter = reachedTargets > mostTargets || (reachedTargets == mostTargets && isCloser);
      if (!isBetter) continue;
      mostTargets = reachedTargets;
      bestPosition = candidate;
    }
  }
  return bestPosition;
}

}  // namespace

// Units that are placed have no range, so they appear exactly under the finger.
float BattleVisual::Aim(float fingerX) {
  const Battle::ComponentLookup& lookup = Context.Session->BattleLogic()->Lookup;
  const Battle::BattleUiButtonModel* card = lookup.TargetingTracker->Next();
  if (!card) return fingerX;
  const Battle::EffectStats& spell = *lookup.EffectStats[card->Entity];
  Battle::CombatSide caster = lookup.Team[card->Entity];
  std::vector<TargetPosition> targets = FindTargetPositions(lookup, spell, caster);
  // A hurricane starts at the near edge of its range, behind all targets, and is shown at its real position.
  if (spell.Type == "Hurricane") {
    float direction = Battle::Forward(lookup.Logic->FlippedSides ? Battle::FlipSide(caster) : caster);
    float start = (fingerX * direction) - spell.Range;
    for (const TargetPosition& target : targets) {
      if (std::abs(target.VisualX - fingerX) < spell.Range) start = std::min(start, target.LogicX * direction);
    }
    // In a real-time match, the spell starts later, and the targets walk on until then.
    if (lookup.Match) start -= 0.5f;
    return start * direction;
  }
  float position =
      ConvertPosition(fingerX, spell.Range, std::move(targets), &TargetPosition::VisualX, &TargetPosition::LogicX);
  aimedPositions[position] = fingerX;
  return position;
}

// Hurricanes, and pools that weren't aimed on this device, are shown at their real positions, because they also affect
// units that arrive later.
float BattleVisual::GetVisiblePosition(float position, const Battle::EffectStats& spell,
                                       Battle::CombatSide caster) const {
  if (auto finger = aimedPositions.find(position); finger != aimedPositions.end()) return finger->second;
  bool isLasting = spell.Type == "MonkeyAcid" || spell.Type == "DamageZone" || spell.Type == "Hurricane";
  if (isLasting || caster == Battle::CombatSide::Neutral) return position;
  return ConvertPosition(position, spell.Range,
                         FindTargetPositions(Context.Session->BattleLogic()->Lookup, spell, caster),
                         &TargetPosition::LogicX, &TargetPosition::VisualX);
}

// Adds the sound handlers last. Handlers are called in this order, so the figures are updated first.
void BattleVisual::RegisterHandlers(Battle::BattleLogic& logic) {
  ApplyBattleSpeed();
  BattleHandler = std::make_unique<Vis::BattleHandler>(*this);
  BattleHandler->Listen(*UiGame);
  BattleHandler->Listen(logic.Events);
  UiGame->UnitUseAction.Add(SoundHandler.get(), [this](Battle::BattleUiButtonModel&) { SoundHandler->OnUnitUse(); });
  logic.Events.OnUnitCreated.Add(SoundHandler.get(), [this](Battle::IVisualUnit* unit, Battle::IVisualUnit* owner) {
    SoundHandler->OnUnitCreated(unit, owner != nullptr);
  });
}

void BattleVisual::Init(Battle::BattleUiModel& own, Battle::BattleUiModel& enemy) {
  IBattleSession& session = *Context.Session;
  UiGame->Init(session, own, enemy);
  Context.Env->SetInitialView();
  const Battle::BattleConfig& config = *session.BattleConfig();
  SoundHandler->OnMissionStarted(config.Level.MissionId, config.GlobalParams->TimeLimits);
  // Otherwise a boss is being introduced, and the music starts with Resume.
  if (!session.IsPaused()) SoundHandler->OnBattleContinued(0);
}

void BattleVisual::Update() {
  const std::vector<Ref<Visual>>& bodies = Manager.VisualEntities();
  ArrangeFighters(bodies);
  SpreadInDepth(bodies, Context.Env->Offset01ToPosY(1), Context.Env->Offset01ToPosY(0));
  SeparateHealthBars(bodies);
  Effects->Update();
  Picker->Update();
}

void BattleVisual::Pause() {
  Context.SpeedCoef = 0;  // Also applies to bodies that are created during the pause.
  for (const Ref<Visual>& view : Manager.VisualEntities()) view->PauseAnimator();
  Effects->Pause(0);
}

void BattleVisual::Resume() {
  ApplyBattleSpeed();
  Effects->Resume();
  const Battle::BattleLogic* battle = Context.Session->BattleLogic();
  if (SoundHandler && battle) SoundHandler->OnBattleContinued(battle->PlayTime);
}

void BattleVisual::SetBattleSpeed(float speed) {
  ApplyBattleSpeed();
  Effects->Pause(speed);
}

void BattleVisual::ApplyBattleSpeed() {
  Context.SpeedCoef = Context.Session->BattleSpeedCoef() * visualSpeed;
  for (const Ref<Visual>& view : Manager.VisualEntities()) view->SetAnimatorSpeedExtern();
}

void BattleVisual::FinishBattle(ResultStatus status) {
  Battle::CombatSide losers = status == ResultStatus::Won ? Battle::CombatSide::Enemy : Battle::CombatSide::Player;
  auto remove = [this](ProjectileVisual& projectile) { Manager.Remove(projectile); };
  for (const Ref<Visual>& view : std::vector(Manager.VisualEntities())) {
    if (view->Type == VisType::Projectile) static_cast<ProjectileVisual&>(*view).SwitchToManualMode(remove);
    else if (view->Type == VisType::Unit && status != ResultStatus::Draw && view->Side == losers)
      view->KillAfterLostBattle();
  }
  if (status != ResultStatus::Draw) Engine::Run(Context.Env, Celebrate(losers));
}

void BattleVisual::SetVisualSpeed(float speed) {
  visualSpeed = speed;
  ApplyBattleSpeed();
  Effects->Pause(Context.SpeedCoef);
}

// Shows the blow that has decided the battle: a blast throws the summoner into the air.
void BattleVisual::ThrowFallenSummoner(Visual& summoner) {
  constexpr float throwHeight = 4, towardsMiddle = 1.3f;
  Effects->StartWorldPositionEffect(summoner.Owner()->Position(), "LastBlow", false, "");
  BattleFactory::BringToFront(summoner);                                   // The player should see the loser's face.
  summoner.Throw(throwHeight, summoner.Position + summoner.LaneOffset());  // Straight up: the blast is right below.
  summoner.SetTargetOffset(towardsMiddle * Battle::Forward(summoner.Side));
}

// If a summoner has fallen, shows this in slow motion. The simulation isn't affected. Then the winners jump for joy.
Engine::Coroutine BattleVisual::Celebrate(Battle::CombatSide losers) {
  constexpr float slowMotion = 0.3f, slowMotionSeconds = 0.6f;
  constexpr float interval = 0.07f, pause = 1.05f;  // Seconds between the jumps of two winners, and between two rounds.
  constexpr int jumps = 3;
  Ref<BattleVisual> self = this;
  std::vector<Ref<Visual>> winners;
  for (const Ref<Visual>& body : Manager.VisualEntities()) {
    if (body->Type == VisType::Projectile) continue;
    bool hasLost = body->Side == losers;
    body->SetMood(hasLost ? Face::Afraid : Face::Happy);
    if (!hasLost && !body->IsDead()) winners.push_back(body);
    if (!hasLost || body->Type != VisType::Character || !body->IsDead()) continue;
    ThrowFallenSummoner(*body);
    SetVisualSpeed(slowMotion);
  }
  if (visualSpeed != 1) {
    co_await Engine::Seconds(slowMotionSeconds);
    if (!self) co_return;
    SetVisualSpeed(1);
  }
  for (int i = 0; i < jumps; i++) {
    float delay = 0;
    for (const Ref<Visual>& body : winners) {
      if (!body) continue;
      Engine::CallLater(body, delay, [body] { body->Cheer(); });
      delay += interval;
    }
    co_await Engine::Seconds(pause);
  }
}

void BattleVisual::OnRelease() {
  Manager.RemoveAll();
  Effects->ReleaseAll();
}

}  // namespace App::Vis
