#include "battle/view/session.h"

#include <fmt/format.h>

#include <algorithm>

#include "battle/scenario/conditions.h"
#include "battle/sim/sync_pvp.h"
#include "battle/skills/skill_factory.h"
#include "battle/view/battle_cache.h"
#include "battle/view/battle_env.h"
#include "battle/view/battle_factory.h"
#include "battle/view/battle_visual.h"
#include "common/experimentation.h"
#include "common/persistent_data.h"
#include "data/globals.h"
#include "data/user.h"
#include "engine/core/frame_time.h"
#include "engine/system/clock.h"
#include "figure/defs.h"
#include "figure/effects.h"
#include "figure/paths.h"
#include "net/session.h"
#include "res/asset_bundles.h"
#include "res/resource_manager.h"
#include "res/sound_manager.h"
#include "res/text_manager.h"
#include "services/analytics_manager.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/level_loading_visual.h"
#include "ui/ui_manager.h"
#include "ui_common/ui_message_box.h"

namespace App::Vis {

using Battle::BattleModes;
using Lib::Ui::UiContext;
using Lib::Ui::UiManager;
using Lib::Ui::Evt::Types;
namespace Evt = Lib::Ui::Evt;
namespace Key = Ui::KvUiConfig::DataKey;

void BattleSession::LeaveToLobby() {
  // The result of this battle is never reported, so the server would count an arena battle as a defeat. Send the
  // sign-in request again to make the server discard the unfinished battle.
  if (Net::Session* server = Game().Session)
    server->Queue->AcceptRequest(server->Client, /*handler*/ {}, /*isDelayed*/ false);
  // Otherwise, the versus window would stay open when the scene changes, and wait for a battle that never starts.
  UiManager::Current()->WindowManager.CloseAllWindows();
  Ui::SceneUtils::LoadSceneWithSplash("Battle", /*skipFade*/ true);
}

BattleSession::BattleSession() = default;
BattleSession::~BattleSession() = default;

void BattleSession::Created() { Evt::Event::Register<&BattleSession::OnEvent>(this); }

void BattleSession::OnEvent(const Lib::Ui::Evt::Event& event) {
  if (event.Type != Types::SceneLoaded) return;
  if (event.Param == Ui::KvUiConfig::Scene::Game || event.Param == Ui::KvUiConfig::Scene::GameRandomDeck)
    Engine::Run(this, Load());
}

// Loads the battle step by step. If the battle can't be loaded, shows the error and returns to the lobby.
Engine::Coroutine BattleSession::Load() {
  std::string failure;
  try {
    Evt::Event{Types::BattleLoadStarted}.Send();
    double loadStartTime = Engine::Clock::RealSeconds();
    // Shared, because this coroutine can end before the music has faded out.
    auto isSilent = std::make_shared<bool>(false);
    Game().SoundManager->StopMusic(/*useFade*/ true, [isSilent] { *isSilent = true; });
    co_await Engine::NextFrame();

    LoadStepAction(2);  // Percent.
    Game().ResourceManager->ExTextureLoader->ClearAllTextureReferences();
    // True if the previous battle's environment has been kept for this one.
    bool reinit = Game().PersistentData->PopAny(Key::ReinitBattle).has_value();
    if (!reinit) Game().ResourceManager->ABundles->UnloadAllBundles(/*allObjects*/ false);
    co_await Engine::NextFrame();

    LoadStepAction(10);
    co_await Engine::Until([this] { return HasBattleSetup(); }, "the battle that was chosen");
    setup = LoadBattleSetup();
    LoadStepAction(15);
    co_await Engine::NextFrame();

    bool isTutorial = std::ranges::count(Defs::LessUnitsMissionIds, setup.Params->MissionId) > 0;
    battleCache = BattleCache::CreateInstance(Owner(), isTutorial);
    LoadStepAction(20);
    CheckHud();
    co_await Engine::Until([] { return bool(UiManager::Current()->GetController<IBattleHud>()); }, "the HUD");
    battleVisual = std::make_unique<Vis::BattleVisual>(Ref<IBattleSession>(this, this), Get<IEffectManager>());
    co_await battleVisual->Load(reinit);
    if (!battleVisual->IsLoaded()) throw Error("Can't load the battlefield");
    co_await Engine::Until([&] { return *isSilent; });

    LoadStepAction(80);
    battleSpeedCoef = GetMissionSpeed();
    co_await Engine::NextFrame();

    CreateLogic();
    LoadStepAction(85);
    battleVisual->RegisterHandlers(*battleLogic);
    co_await Engine::NextFrame();

    battleLogic->InitEntities();
    ReportMatchToAnalytics();
    LoadStepAction(90);
    co_await Engine::NextFrame();

    battleVisual->Init(*battleLogic->GetBattleModel(battleLogic->LocalPlayerId()),
                       *battleLogic->GetBattleModel(battleLogic->Other()));
    LoadStepAction(95);
    co_await Engine::NextFrame();
    LoadStepAction(100);
    co_await Engine::NextFrame();
    OnLoaded(Engine::Clock::RealSeconds() - loadStartTime);
  } catch (const std::exception& error) {
    failure = error.what();
  }
  if (!failure.empty()) OnFailed(failure);
}

void BattleSession::OnLoaded(double loadTime) {
  AnalyticsManager::Instance().TrackBattleLoadTime(setup.Params->MissionId, float(loadTime));
  Ui::LevelLoadingVisual::Hide();
  Evt::Event{Types::BattleLoaded, setup.Params->MissionId}.Send();
  if (BattleMode() != BattleModes::Hotseat) AnalyticsManager::Instance().TrackLevelStart(*setup.Params, *battleLogic);
  UiManager::Current()->OnPreloadScene.Add(this, [this] {
    isRunning = false;
    battleVisual->OnRelease();
  });
  if (BattleMode() != BattleModes::Sync) StartBattle();  // A real-time match starts when both players are ready.
  LoadFinishAction();
}

void BattleSession::OnFailed(const std::string& reason) {
  Engine::Log(Engine::Severity::Exception, reason, Describe());
  Ui::LevelLoadingVisual::Hide();
  if (Game().Session && Game().Session->PvpServerConnection.IsConnected()) {
    // Leave the match. Otherwise, the opponent would keep waiting.
    Net::PvpServerConnection& connection = Game().Session->PvpServerConnection;
    connection.ClearAllHandlers();
    connection.Disconnect();
  }
  auto leaveBattle = [self = Ref<BattleSession>(this)] {
    if (self) self->LeaveToLobby();
  };
  Ui::UiMessageBox::OpenMessage(Game().TextManager->GetText("STR_WINDOW_ERROR"), reason, leaveBattle,
                                /*closeImmediately*/ true);
}

// Throws an Error if the scene has no HUD. Otherwise Load would wait for it forever.
void BattleSession::CheckHud() const {
  const Lib::Ui::SceneState* scene = UiManager::Current()->CurrentSceneState;
  Ref<Engine::Object> ui =
      scene ? Engine::World::Current().Templates.Load(Paths::UiSceneDir + scene->SceneUi) : nullptr;
  if (!ui || !ui->Get<IBattleHud>())
    throw Error("The UI of the scene \"" + Engine::World::Current().SceneName + "\" has no HUD for a battle");
}

bool BattleSession::HasBattleSetup() const {
  return Game().PersistentData->GetData<std::shared_ptr<PreBattleModel>>(Key::SelectedBattleParams) != nullptr;
}

BattleSession::BattleSetup BattleSession::LoadBattleSetup() {
  BattleSetup battle{.Params =
                         *Game().PersistentData->PopData<std::shared_ptr<PreBattleModel>>(Key::SelectedBattleParams)};
  const PreBattleModel& params = *battle.Params;
  const Usr::User& user = Player();
  const Db::Data& data = user.Data;
  bool isCampaign = params.Mode == BattleModes::Pve;
  battle.Mission = isCampaign ? data.Missions.Find(params.MissionId) : params.MissionTemplate;
  Battle::BattleConditions conditions{.Mode = params.Mode,
                                      .Mission = battle.Mission ? battle.Mission->Id : "",
                                      .Battlefield = params.Environment,
                                      .Arena = params.Arena,
                                      .Event = params.EventId,
                                      .Player = Battle::DescribePlayer(user),
                                      .Opponent = params.Opponent,
                                      .IsSecondPlayer = params.AsEnemyPlayer,
                                      .HasHalfHealthStun = user.HasFeature(Experimentation::EnableHalfHealthStun)};
  battle.Settings = conditions.SelectRules(data, &user);
  try {
    battle.Config = std::make_unique<Battle::BattleConfig>(conditions.Configure(data, battle.Settings, params.Seed()));
  } catch (const Battle::BattleConfigException& error) {
    if (!isCampaign) throw;
    // Append the mode, whether this is a retry (always reported as "False") and the mission. The missing closing
    // parenthesis is part of the format.
    throw Battle::BattleConfigException(
        fmt::format("{}({},False,{}", error.what(), NameOf(params.Mode), params.MissionId));
  }
  return battle;
}

void BattleSession::Prepare(Battle::BattleHost& host) {
  if (BattleMode() != BattleModes::Sync) return;
  match = std::make_unique<Battle::MatchConnection>(Game().Session->PvpServerConnection);
  // If the message about the start of the match arrived late, this device's battle time lags behind, and all cards
  // would appear late for the rest of the match. To compensate, move the start time back, but keep a reserve for
  // network jitter.
  match->OnEvent.Add([this](auto, JsonView message) {
    constexpr int64_t reserve = 300;  // Milliseconds.
    int64_t excessDelay = message["sent"].IsNumber() ? message["sent"].Long() - MillisecondsSinceStart() - reserve : 0;
    if (isRunning && excessDelay > 0) battleStartTime -= double(excessDelay) / 1000;
  });
  host.Match = match.get();
  host.UserKey = Player().Profile.Key;
}

void BattleSession::CreateLogic() {
  Battle::BattleHost host{.Visuals = *battleVisual->Factory};
  host.AutoPlay = Player().HasFeature(Experimentation::AutoPlay);
  host.Skills = std::make_unique<Battle::Skills::SkillFactory>();
  Prepare(host);
  battleLogic = std::make_unique<Battle::BattleLogic>(*setup.Config, std::move(host));
}

void BattleSession::ReportMatchToAnalytics() {
  auto* realTimeMatch = battleLogic->Lookup.Match;
  if (!realTimeMatch) return;
  realTimeMatch->OnFinishSent.Add([] { AnalyticsManager::Instance().Track(AnalyticsEvent::sync_pvp_finish); });
  realTimeMatch->OnDesync.Add([] { AnalyticsManager::Instance().Track(AnalyticsEvent::sync_pvp_desync); });
}

const Battle::BattleConfig* BattleSession::BattleConfig() const {
  return battleLogic ? &battleLogic->Config : setup.Config.get();
}

float BattleSession::GetMissionSpeed() const {
  const BattleEnv& battleEnv = *battleVisual->Context.Env;
  const MissionEnvParam::Param* missionParam =
      battleEnv.MissionSceneParams ? battleEnv.MissionSceneParams->Find(setup.Params->MissionId) : nullptr;
  return missionParam ? missionParam->SlowdownCoef : 1;
}

void BattleSession::StartBattle() {
  isRunning = true;
  battleStartTime = Engine::Clock::RealSeconds();
}

int64_t BattleSession::MillisecondsSinceStart() const {
  return int64_t((Engine::Clock::RealSeconds() - battleStartTime) * 1000);
}

void BattleSession::Frame() {
  if (!isRunning) return;
  int elapsed = ElapsedMilliseconds();
  UpdateLogic(elapsed);
  battleVisual->Update();
  scheduler.Update(elapsed);
  EndAfterTimeLimit();
}

// Returns the battle time since the last frame, in whole milliseconds. A real-time match follows the clock, so that
// both players see the same thing: after an interruption, the missed time is simulated all at once.
int BattleSession::ElapsedMilliseconds() const {
  if (isPaused) return 0;
  if (BattleMode() == BattleModes::Sync) {
    return int(MillisecondsSinceStart()) - battleLogic->RealTime;
  }
  return int(Engine::Time.Step * 1000.0f * BattleSpeedCoef());
}

void BattleSession::ReleaseBattle() {
  battleLogic.reset();
  battleVisual.reset();
  setup = {};
}

void BattleSession::UpdateLogic(int elapsedTimeMs) { battleLogic->Update(elapsedTimeMs); }

void BattleSession::EndAfterTimeLimit() {
  // This limit only applies in the arena and in live events.
  const std::string& arena = setup.Params->Arena;
  if (arena.empty() || pvpBattleTimeElapsed || battleLogic->GameOver) return;
  const Db::Globals& globals = setup.Config->Data.Globals;
  if (arena == globals.MapArena) return;
  if (MillisecondsSinceStart() <= int64_t{1000} * globals.PvpBattleDurationLimitSec) return;
  pvpBattleTimeElapsed = true;
  Pause(/*logicOnly*/ false);
  Lib::Ui::WindowManager& windows = UiManager::Current()->WindowManager;
  if (Ref<Lib::Ui::WindowController> window = windows.GetActualWindow())
    windows.CloseWindow(window->Name(), /*immediately*/ true);
  auto leaveBattle = [self = Ref<BattleSession>(this)] {
    if (!self) return;
    if (!self->setup.Params->EventId.empty()) {  // In live events, the score reached so far counts.
      self->QuitEventBattle();
      return self->Resume();  // Only works now that the battle has been decided.
    }
    self->Quit();
    self->LeaveToLobby();
  };
  Ui::UiMessageBox::OpenMessage("", Game().TextManager->GetText("STR_PVP_TIMEOUT_BATTLE"), leaveBattle,
                                /*closeImmediately*/ true);
}

void BattleSession::Pause(bool logicOnly) {
  if (isPaused) return;
  isPaused = true;
  // A real-time match is only paused once it has ended. If this device was asleep, the simulation is still catching up.
  // Stop it: the opponent is gone, so the player could win without having earned it.
  if (BattleMode() == BattleModes::Sync && battleLogic) battleLogic->RealTime = battleLogic->PlayTime;
  if (!logicOnly && battleVisual) battleVisual->Pause();
}

void BattleSession::Resume() {
  // Once the time is up, the battle has to stay paused until it has been decided, even if other code calls Resume in
  // the meantime, for example at the end of a unit's introduction.
  bool waitsForEnd = pvpBattleTimeElapsed && !battleLogic->GameOver;
  if (!isPaused || waitsForEnd) return;
  battleSpeedCoef = GetMissionSpeed();
  isPaused = false;
  battleVisual->Resume();
}

void BattleSession::SetBattleSpeed(float speed) {
  battleSpeedCoef = speed;
  battleVisual->SetBattleSpeed(speed);
}

void BattleSession::SetDebugSpeed(float factor) {
  debugSpeed = factor;
  battleVisual->SetBattleSpeed(BattleSpeedCoef());
}

void BattleSession::Quit() {
  if (battleLogic) battleLogic->Events.RaiseOnQuit();
  Evt::Event{Types::BattleQuit}.Send();
  Pause(/*logicOnly*/ false);
  if (battleVisual) battleVisual->OnRelease();
}

void BattleSession::QuitEventBattle() {
  battleLogic->QuitEventBattle();
  Evt::Event{Types::BattleQuit}.Send();
}

Ref<IBattleEnd> BattleSession::BattleEndHandler() const {
  return Engine::World::Current().Get<IBattleEnd>(Engine::Include::Inactive);
}

void BattleSession::SetAutoplay(bool enable) { battleLogic->SetAutoplay(enable); }

// Keeps the environment if another tutorial battle follows.
void BattleSession::Destroyed() {
  if (!isQuitting && battleVisual) {
    battleVisual->OnRelease();
    Ref<BattleEnv> env = battleVisual->Context.Env;
    bool isRematch = UiManager::Current() && Game().PersistentData->Has(Key::ReinitBattle);
    if (env && !isRematch) env->Owner()->Destroy();
  }
  QuitAction();
}

}  // namespace App::Vis
