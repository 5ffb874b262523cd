#include "battle/view/battle_visual.h"

#include <algorithm>

#include "battle/sim/battle_logic.h"
#include "battle/sim/manual_targeting.h"
#include "battle/view/battle_cache.h"
#include "battle/view/battle_env.h"
#include "battle/view/battle_factory.h"
#include "battle/view/battle_handler.h"
#include "battle/view/crowd_layout.h"
#include "battle/view/fighter_layout.h"
#include "battle/view/sfx_visual_effect_limiter.h"
#include "battle/view/sound_handler.h"
#include "battle/view/spell_aim.h"
#include "data/data.h"
#include "engine/core/world.h"
#include "figure/projectile_visual.h"
#include "services/analytics_manager.h"
#include "ui/ui_manager.h"

namespace App::Vis {

using Engine::World;

void BattleVisualManager::Add(Visual& body) {
  bodies.emplace_back(&body);
  body.OnAdd();
}

bool BattleVisualManager::Remove(Visual& body) {
  auto entry = std::ranges::find(bodies, &body);
  bool wasFound = entry != bodies.end();
  if (wasFound) bodies.erase(entry);
  body.Destroy();
  return wasFound;
}

void BattleVisualManager::RemoveAll() {
  for (const Ref<Visual>& body : std::exchange(bodies, {})) {
    if (body) body->Destroy();
  }
}

BattleVisual::BattleVisual(Ref<IBattleSession> session, Ref<IEffectManager> effects)
    : Effects(effects),
      UiGame(Lib::Ui::UiManager::Current()->GetController<IBattleHud>()),
      Factory(std::make_unique<BattleFactory>(Context)) {
  Context.Session = session;
  Context.BattleVis = this;
  Effects->Limiter.RegisterCustomLimiter(SfxVisualEffectLimiter::Category, std::make_unique<SfxVisualEffectLimiter>());
}

BattleVisual::~BattleVisual() = default;

Engine::Coroutine BattleVisual::Load(bool reinit) {
  IBattleSession& session = *Context.Session;
  Ref<Engine::Object> sounds = World::Current().Templates.Load("Prefabs/Snd/BattleSoundDefs");
  SoundHandler = std::make_unique<Vis::SoundHandler>(sounds ? sounds->Get<Lib::Snd::SoundDef>() : nullptr);
  // IBattleSounds isn't Tracked, so the Ref also needs the handler as its owner.
  Context.Sounds = {SoundHandler.get(), SoundHandler.get()};
  session.LoadStepAction(25);  // Percent.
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
  // Only units with a perk that the player can trigger react to touches.
  Picker->VisualFilter = [](const Visual& body) { return body.HasManualPerkActive; };
  EnableTouch(true);
  WatchFrameRate();
  isLoaded = true;
}

void BattleVisual::WatchFrameRate() {
  using Lib::Ui::Evt::Types;
  frameRate.ListenToEvents({Types::BattleLoaded}, {Types::BattleQuit, Types::BattleFinished},
                           [this](const FrameRateMonitor::Result& result) {
                             if (result.Time <= FrameRateMonitor::MinimumMeasuredTimeRequired) return;
                             AnalyticsManager::Instance().TrackBattlePerformance(
                                 Context.Session->BattleParams()->MissionId, result.AverageFps);
                           });
}

// Applies the camera settings of the battle's mission. Missions without settings of their own use "default".
static void ApplyMissionSettings(BattleEnv::Params& params, const Battle::BattleConfig& config) {
  const std::string& missionId = config.Level.EnvMissionId;
  Ref<Engine::Object> settingsTemplate = World::Current().Templates.Load("Prefabs/Battle/Env/MissionEnvParam");
  Ref<MissionEnvParam> settings = settingsTemplate ? settingsTemplate->Get<MissionEnvParam>() : nullptr;
  const MissionEnvParam::Param* foundParam = settings ? settings->Find(missionId) : nullptr;
  if (settings && !foundParam) foundParam = settings->Find("default");
  if (!foundParam) throw Error("Prefabs/Battle/Env/MissionEnvParam has no entry \"default\"");
  // If the game database defines a camera position for this mission, it takes precedence over the template.
  MissionEnvParam::Param missionParam = *foundParam;
  if (!missionParam.DbData) missionParam.DbData = config.Data.Env.MissionEnvironments.Find(missionId);
  params.ApplyMissionParam(missionParam, settings->UsesBossCutScene(missionId));
}

// Reuses the environment of the previous battle if it is still loaded and this battle needs the same one.
void BattleVisual::LoadEnv(bool reinit) {
  IBattleSession& session = *Context.Session;
  const Battle::LevelConfig& level = session.BattleConfig()->Level;
  BattleEnv::Params params;
  params.EnvToLoad = level.EnvironmentId;
  params.LevelLength = float(level.Distance);
  if (session.CurrentMission()) ApplyMissionSettings(params, *session.BattleConfig());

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

// Returns where the simulation should cast the spell. For a card that places a unit, this is exactly `fingerX`, because
// the card has no range.
float BattleVisual::Aim(float fingerX) {
  const Battle::ComponentLookup& lookup = Context.Session->BattleLogic()->Lookup;
  const Battle::BattleUiButtonModel* card = lookup.TargetingTracker->Next();
  if (!card) return fingerX;
  float position = AimSpell(lookup, card->Entity, fingerX);
  aimedPositions[position] = fingerX;
  return position;
}

// Returns where to draw a spell: where the player aimed or, for an opponent's spell, near the units that it hits.
// Spells that also affect units arriving later are drawn at their position in the simulation instead. This applies to
// hurricanes, and to acid pools and damage zones that weren't aimed on this device.
float BattleVisual::GetVisiblePosition(float position, const Battle::EffectStats& spell,
                                       Battle::CombatSide caster) const {
  if (spell.Type == "Hurricane") return position;
  if (auto aimed = aimedPositions.find(position); aimed != aimedPositions.end()) return aimed->second;
  bool isPool = spell.Type == "MonkeyAcid" || spell.Type == "DamageZone";
  if (isPool || caster == Battle::CombatSide::Neutral) return position;
  return FindVisiblePosition(Context.Session->BattleLogic()->Lookup, spell, caster, position);
}

// Subscribes to the events of the simulation. Adds the sound handlers last, so that the bodies are updated before their
// sounds start.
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

void BattleVisual::Init(Battle::BattleUiModel& player, Battle::BattleUiModel& enemy) {
  IBattleSession& session = *Context.Session;
  UiGame->Init(session, player, enemy);
  Context.Env->SetInitialView();
  const Battle::BattleConfig& config = *session.BattleConfig();
  SoundHandler->OnMissionStarted(config.Level.MissionId, config.GlobalParams->TimeLimits);
  // While a boss is being introduced, the battle is paused. In that case, Resume starts the music.
  if (!session.IsPaused()) SoundHandler->OnBattleContinued(/*battleTime*/ 0);
}

void BattleVisual::Update() {
  const std::vector<Ref<Visual>>& bodies = Manager.VisualEntities();
  ArrangeFighters(bodies);
  SpreadInDepth(bodies, /*nearEdge*/ Context.Env->Offset01ToPosY(1), /*farEdge*/ Context.Env->Offset01ToPosY(0));
  SeparateHealthBars(bodies);
  Effects->Update();
  Picker->Update();
}

void BattleVisual::Pause() {
  Context.SpeedCoef = 0;  // Also applies to bodies that are created during the pause.
  for (const Ref<Visual>& body : Manager.VisualEntities()) body->PauseAnimator();
  Effects->Pause(0);
}

void BattleVisual::Resume() {
  ApplyBattleSpeed();
  Effects->Resume();
  const Battle::BattleLogic* battle = Context.Session->BattleLogic();
  if (SoundHandler && battle) SoundHandler->OnBattleContinued(battle->PlayTime);
}

void BattleVisual::SetBattleSpeed(float speed) {
  ApplyBattleSpeed();     // Reads the new speed from the session.
  Effects->Pause(speed);  // Despite its name, sets the speed of the effects. Only 0 pauses them.
}

void BattleVisual::ApplyBattleSpeed() {
  Context.SpeedCoef = Context.Session->BattleSpeedCoef() * visualSpeed;
  for (const Ref<Visual>& body : Manager.VisualEntities()) body->SetAnimatorSpeedExtern();
}

void BattleVisual::FinishBattle(ResultStatus status) {
  bool isDraw = status == ResultStatus::Draw;
  // Not used after a draw.
  Battle::CombatSide losingSide = status == ResultStatus::Won ? Battle::CombatSide::Enemy : Battle::CombatSide::Player;
  // The simulation has ended, so projectiles now finish their flight on their own.
  auto remove = [this](ProjectileVisual& projectile) { Manager.Remove(projectile); };
  for (const Ref<Visual>& body : std::vector(Manager.VisualEntities())) {
    bool hasLost = !isDraw && body->Side == losingSide;
    if (body->Type == VisType::Projectile) static_cast<ProjectileVisual&>(*body).SwitchToManualMode(remove);
    else if (body->Type == VisType::Unit && hasLost) body->KillAfterLostBattle();
  }
  if (!isDraw) Engine::Run(Context.Env, Celebrate(losingSide));
}

void BattleVisual::SetVisualSpeed(float speed) {
  visualSpeed = speed;
  ApplyBattleSpeed();
  Effects->Pause(Context.SpeedCoef);  // Despite its name, sets the speed of the effects. Only 0 pauses them.
}

// Shows the hit that decided the battle: an explosion throws the fallen summoner into the air.
void BattleVisual::ThrowFallenSummoner(Visual& summoner) {
  constexpr float throwHeight = 4, landingDistance = 1.3f;
  Effects->StartWorldPositionEffect(summoner.Owner()->Position(), "LastBlow", /*randomYOnPath*/ false, "");
  BattleFactory::BringToFront(summoner);                                   // The player should see the loser's face.
  summoner.Throw(throwHeight, summoner.Position + summoner.LaneOffset());  // Straight up: the blast is right below.
  summoner.SetTargetOffset(landingDistance * Battle::Forward(summoner.Side));
}

// If a summoner has fallen, shows its fall in slow motion, which doesn't affect the simulation. Then the winners jump
// for joy, one after the other.
Engine::Coroutine BattleVisual::Celebrate(Battle::CombatSide losingSide) {
  constexpr float slowMotion = 0.3f, slowMotionSeconds = 0.6f;
  constexpr float jumpInterval = 0.07f, roundPause = 1.05f;  // Seconds between two jumps, and between two rounds.
  constexpr int rounds = 3;
  Ref<BattleVisual> self = this;
  std::vector<Ref<Visual>> winners;
  for (const Ref<Visual>& body : Manager.VisualEntities()) {
    if (body->Type == VisType::Projectile) continue;
    bool hasLost = body->Side == losingSide;
    body->SetMood(hasLost ? Face::Afraid : Face::Happy);
    if (!hasLost && !body->IsDead()) winners.push_back(body);
    if (!hasLost || body->Type != VisType::Character || !body->IsDead()) continue;
    ThrowFallenSummoner(*body);
    SetVisualSpeed(slowMotion);
  }
  bool isSlowMotion = visualSpeed != 1;
  if (isSlowMotion) {
    co_await Engine::Seconds(slowMotionSeconds);
    if (!self) co_return;
    SetVisualSpeed(1);
  }
  for (int i = 0; i < rounds; i++) {
    float delay = 0;
    for (const Ref<Visual>& body : winners) {
      if (!body) continue;
      Engine::CallLater(body, delay, [body] { body->Cheer(); });
      delay += jumpInterval;
    }
    co_await Engine::Seconds(roundPause);
  }
}

void BattleVisual::OnRelease() {
  Manager.RemoveAll();
  Effects->ReleaseAll();
}

}  // namespace App::Vis
