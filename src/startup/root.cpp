#include "startup/root.h"

#include <algorithm>
#include <cstdlib>
#include <limits>
#include <optional>

#include "base/if_alive.h"
#include "common/experimentation.h"
#include "common/persistent_data.h"
#include "common/scheduler.h"
#include "common/startup_timer.h"
#include "common/system_time.h"
#include "engine/canvas/text_field.h"
#include "engine/core/frame_time.h"
#include "engine/core/input.h"
#include "engine/core/world.h"
#include "engine/system/clock.h"
#include "engine/system/device.h"
#include "engine/system/http.h"
#include "engine/system/log.h"
#include "engine/system/settings.h"
#include "engine/system/url.h"
#include "events/game_events_controller.h"
#include "figure/ui_battle_factory.h"
#include "framework/frame_updater.h"
#include "framework/service_locator.h"
#include "inbox/inbox_controller.h"
#include "net/account_actions.h"
#include "player/hud_helper.h"
#include "progress/clans_utils.h"
#include "res/async_resource_factory.h"
#include "res/localizator.h"
#include "res/resource_manager.h"
#include "res/sound_manager.h"
#include "res/text_manager.h"
#include "services/ad_controller.h"
#include "services/analytics_manager.h"
#include "services/deep_linker.h"
#include "services/diagnostics.h"
#include "services/frame_rate_monitor.h"
#include "services/notification_manager.h"
#include "services/services.h"
#include "shop/iap_controller.h"
#include "social/social_platform_controller.h"
#include "startup/asset_bundles_downloader.h"
#include "startup/boot_loading_progress.h"
#include "startup/consent_window.h"
#include "startup/deep_links.h"
#include "startup/leak_detector.h"
#include "tutorial/tutorial.h"
#include "ui/kv_ui_config.h"
#include "ui/level_loading_visual.h"
#include "ui/main_frame.h"
#include "ui/options.h"
#include "ui/reset_callback.h"
#include "ui/text_ext.h"
#include "ui/ui_cache.h"
#include "ui/ui_manager.h"
#include "ui_common/main_frame_handler.h"
#include "ui_common/text_utils.h"
#include "ui_common/ui_message_box.h"

namespace App {

using Kelvar::AGame;
using Lib::Res::ResourceManager;
using Lib::Snd::SoundManager;
using Lib::Ui::UiManager;
using Ui::LevelLoadingVisual;
namespace KvUiConfig = Ui::KvUiConfig;

// Priorities in the PopupQueue.
constexpr int BeforeAll = std::numeric_limits<int>::max(), AfterAll = std::numeric_limits<int>::min();

constexpr int NoErrorCode = -1;            // For messages that don't show an error code.
constexpr int64_t NetworkWakeSeconds = 5;  // How long a device may need to connect after waking up.

// The game's services, each declared after the ones it depends on.
struct Root::Services {
  explicit Services(Root& root) : root(root) {}
  Lib::Ui::UiContext CreateUiContext();

  template <class T>
  Ref<T> AddChild(const char* name) {
    return Engine::Object::New(name, root.Owner())->Add<T>();
  }
  template <class T>
  Ref<T> AddExisting(Ref<T> component) {
    component->Owner()->SetParent(root.Owner());
    return component;
  }

  Root& root;
  Engine::DataFolder Files{Start.DataFolder};
  Engine::Settings DataSaver{Files};
  Engine::HttpClient Http;
  App::Scheduler Scheduler;
  App::Experimentation Experimentation;
  App::PersistentData PersistentData;

  Ref<ResourceManager> Res = AddExisting(ResourceManager::CreateInstance(Http, Files));
  Ref<AssetBundlesDownloader> BundlesDownloader = Res->ABundles->Owner()->Add<AssetBundlesDownloader>();
  Ref<AsyncResourceFactory> AsyncFactory = AddChild<AsyncResourceFactory>("AsyncFactory");
  Ref<SoundManager> Sound = AddExisting(SoundManager::CreateInstance());
  Lib::Res::TextManager Text{Engine::World::Current().Assets, Files};
  App::Localizator Localizator{Start.Server, Http, DataSaver, Text};
  Options GameOptions{DataSaver, *Sound};
  AppDeepLinker DeepLinker;

  std::optional<App::LeakDetector> LeakDetector;  // Only created if it's enabled in the launch options.
  Ref<Lib::Ui::UiManager> UiManager = AddExisting(Res->Instantiate<Lib::Ui::UiManager>("Prefabs/Lib/Ui/UiManager"));
  Vis::UiBattleFactory UiBattleFactory{Vis::UiBattleFactory::Config(), UiManager->Context};
  Ref<App::InboxController> InboxController = AddChild<App::InboxController>("MessageInbox");
  Net::Session Session{{DataSaver, Files, Http, Scheduler, Experimentation, root, Start.Server},
                       {.DeviceModel = Engine::Device.Model()}};
  Tut::Tutorial Tutorial{UiManager->Context};
  GameEventsController GameEvents;
  App::AdController AdController;
  App::IapController IapController{UiManager->Context};
  App::NotificationManager NotificationManager{UiManager->Context};
  std::unique_ptr<SocialPlatformController> SocialPlatform = SocialPlatformController::GetController();
  Vis::UiFrameRateMonitorsController FrameRates;
};

Lib::Ui::UiContext Root::Services::CreateUiContext() {
  Lib::Ui::UiContext context;
  context.TextManager = &Text;
  context.ResourceManager = Res;
  context.SoundManager = Sound;
  context.PersistentData = &PersistentData;
  context.DataSaver = &DataSaver;
  context.Session = &Session;
  context.AsyncFactory = AsyncFactory;
  context.Localizator = &Localizator;
  context.GameOptions = &GameOptions;
  context.InboxController = InboxController;
  context.DeepLinker = &DeepLinker;
  context.IapController = &IapController;
  context.GameEventsController = &GameEvents;
  context.AdController = &AdController;
  context.NotificationManager = &NotificationManager;
  context.SocialPlatformController = SocialPlatform.get();
  context.UiBattleFactory = &UiBattleFactory;
  return context;
}

Root::Root() = default;
Root::~Root() = default;

Ref<Root> Root::Instance() {
  Engine::World& world = Engine::World::Current();
  // During a restart, don't create a root: the "Restart" scene does that itself.
  if (current || world.SceneName == KvUiConfig::Scene::Restart) return current;
  isCreatedOnDemand = true;
  Engine::Instantiate(world.Templates.Load("Prefabs/Lib/Root"));
  isCreatedOnDemand = false;
  return current;
}

void Root::Created() {
  Engine::Device.KeepScreenOn();
  if (current) return SetEnabled(false);  // There is already a root.
  current = this;
  Init();
  if (ManualBoot || isCreatedOnDemand) return;  // Only the services are needed for now.
  if (isAllowedToBoot) Boot();
  else Engine::Run(this, BootWhenAllowed());
}

Engine::Coroutine Root::BootWhenAllowed() {
  co_await Engine::Until([this] { return isAllowedToBoot; });
  Boot();
}

void Root::Destroyed() {
  if (current == this) current = nullptr;
}

static constexpr std::string_view MailScheme = "mailto:";

// Returns what to show the player if an address can't be opened, so that they can copy it and use it elsewhere. For an
// email, returns the recipient or, if there is none, the link in its text. Otherwise, returns the address itself.
static std::string GetCopyableAddress(const std::string& address) {
  if (!address.starts_with(MailScheme)) return address;
  size_t recipientEnd = std::min(address.find('?'), address.size());
  std::string recipient = address.substr(MailScheme.size(), recipientEnd - MailScheme.size());
  if (!recipient.empty()) return recipient;
  std::string text = Engine::UrlDecode(address);
  size_t linkStart = text.find("http");
  if (linkStart == text.npos) return "";
  size_t linkEnd = std::min(text.find_first_of(" \n", linkStart), text.size());
  return text.substr(linkStart, linkEnd - linkStart);
}

static void ReportUnopenedLink(const std::string& address) {
  const char* message = address.starts_with(MailScheme) ? "STR_NO_MAIL" : "STR_NO_BROWSER";
  Ui::UiMessageBox::OpenMessage("", Lib::Ui::Translate(message, {{"address", GetCopyableAddress(address)}}));
}

void Root::Init() {
  Engine::World& world = Engine::World::Current();
  Owner()->Keep();
  world.SetAppRoot(this);
  Engine::Time.TargetRate = 30;

  KvDeviceInfoInit::Init(Device);
  services = std::make_unique<Services>(*this);
  if (Start.ShouldDetectLeaks) services->LeakDetector.emplace(services->Res->ObjectPool);
  services->AddChild<FrameUpdater>("EndFrameScheduler");
  world.UpdateNetwork.Add(this, [this] { services->Http.Update(); });
  services->AsyncFactory->Experimentation = &services->Experimentation;
  services->Sound->Init(std::string("Prefabs/Snd/UiSoundDefs"));
  services->Res->ABundles->RemoteUrl = Start.Server.AssetBundlesUrl();
  services->BundlesDownloader->Updatables.push_back([this] { return services->Sound->UpdateMe(); });
  // Delete downloaded images after a game update, because a new version often uses new images with the same names.
  if (constexpr const char* key = "ImagesCommit"; services->DataSaver.GetString(key) != Start.Commit) {
    services->Res->ExTextureLoader->DeleteAll();
    services->DataSaver.Save(key, Start.Commit);
  }
  services->Text.Init(services->Localizator.InitLocalization(), "English", Ui::TextUtils::GetPrecompiledTextTokens());
  services->Session.OnProfileUpdated.Add(
      [this] { services->SocialPlatform->ProcessUserUpdate(services->Session.User.get()); });
  Lib::Ui::UiConfig config = KvUiConfig::Create();
  config.OnMainButtonSelected = Ui::KvMainFrameHandler::OnMainButtonSelected;
  services->UiManager->Init(std::move(config), services->CreateUiContext());
  services->InboxController->Init(services->UiManager->Context);
  DeepLink::CreateCommands(services->DeepLinker, services->UiManager->Context);
  RestartAction.Add(this, [this] { services->Res->ABundles->StopAllDownloads(); });
  PostRestartAction.Add(this, [this] {
    services->Res->ABundles->UnloadAllBundles(/*allObjects*/ true);
    services->UiManager->OnAppRestart();
  });
  Engine::Device.OpenFailed = ReportUnopenedLink;

  Net::Session& session = services->Session;
  session.OnNetError.Add<&Root::OnNetError>(this);
  session.OnNewWorldVersion.Add<&Root::OnNewWorldVersion>(this);
  session.OnOutdatedRequest.Add<&Root::OnOutdatedRequest>(this);
  session.OnUserDesync.Add<&Root::OnUserDesync>(this);
  session.BootSequence.OnFinished.Add(this, [this] {
    BootFinished = true;
    Engine::Run(this, FinishStart());
  });
  session.ResumeSequence.OnFinished.Add(this, [this] {
    services->NotificationManager.OnSessionResume();
    PerformDeeplinking(/*isResumed*/ true);
    if (isLobbyStale) services->UiManager->PopupQueue.Add(IfAlive(this, [this] { ReloadLobby(); }), BeforeAll);
  });
  isInitialized = true;
  StartupTimer::LogStep("services");
}

void Root::Boot() {
  if (Ref<Engine::Object> cover = Engine::World::Current().Find("RestartCanvas")) cover->Destroy();
  LevelLoadingVisual::Show({.PrivacyPolicy = true, .Hints = true});
  TickLoading();
  auto signIn = [this] { services->Session.BootSequence.Boot(); };
  auto warnIfDataLost = [this, signIn] {
    const Engine::Settings& settings = services->DataSaver;
    bool isPlayerLost = settings.IsDamaged() && services->Session.UserKey() == Net::UserSerializer::NewPlayerKey;
    if (settings.HasLostSecrets() || isPlayerLost)
      OpenMessage("", GetText("STR_PLAYER_UNREADABLE"), NoErrorCode, signIn, "STR_CONTINUE");
    else signIn();
  };
  if (!WarnIfCantSave(warnIfDataLost)) warnIfDataLost();
}

void Root::TickLoading() { Get<BootLoadingProgress>()->TickLoading(); }

void Root::Frame() {
  SystemTime::UpdateFrametime();
  ResumeSession();
  services->Scheduler.Update(SystemTime::UtcFrameTime);
  if (SocialLoginFinished && services->UiManager->PopupQueue.CanInterruptPlayer()) WarnIfCantSave({});
}

// Warns the player if data can't be saved. The game continues anyway, and the player can free some space in the
// meantime. Returns false if there is no new problem. Otherwise, returns true and calls `onConfirm` once the player has
// confirmed the message.
bool Root::WarnIfCantSave(std::function<void()> onConfirm) {
  Engine::Settings& settings = services->DataSaver;
  bool hadAlreadyWarned = std::exchange(hasWarnedCantSave, settings.HasSaveFailed());
  if (hadAlreadyWarned || !settings.HasSaveFailed()) return false;
  constexpr uintmax_t minFreeBytes = 1 << 20;
  bool isDiskFull = services->Files.FreeBytes() < minFreeBytes;
  auto saveAgain = [&settings, onConfirm = std::move(onConfirm)] {
    settings.Flush();
    if (onConfirm) onConfirm();
  };
  OpenMessage("", GetText(isDiskFull ? "STR_NO_SPACE" : "STR_CANT_SAVE"), NoErrorCode, saveAgain, "STR_CONTINUE");
  return true;
}

void Root::Quitting() {
  if (services) services->FrameRates.FinalizeAndSendToAnalytics();
}

void Root::Restart() {
  BootFinished = SocialLoginFinished = false;
  RestartAction();
  Owner()->SetActive(false);  // Stops the coroutines of the root and its children, which might load another scene.
  Engine::World::Current().LoadScene(KvUiConfig::Scene::Restart);
}

void Root::Paused(bool isPaused) {
  if (!services) return;
  Net::Session& session = services->Session;
  isInBackground = isPaused;
  if (isPaused) {
    services->FrameRates.FinalizeAndSendToAnalytics();
    if (session.PvpServerConnection.IsConnected()) session.PvpServerConnection.Disconnect();
    return;
  }
  if (!BootFinished) return;
  networkGraceEnd = SystemTime::UtcNow() + NetworkWakeSeconds;
  shouldResume = SocialLoginFinished;  // Makes ResumeSession check the server for changes.
  // The server's texts may have changed in the meantime, too.
  Engine::Run(this, services->Localizator.ReloadTextsFilesFromServer());
}

// Checks the server for changes once the player is back in the lobby. Doesn't interrupt battles, because a network
// error message could cost the player the victory.
void Root::ResumeSession() {
  if (isInBackground) return;
  constexpr int64_t maxSecondsAway = 5 * 60;
  int64_t now = SystemTime::UtcFrameTime;
  int64_t secondsAway = std::abs(now - lastActiveTime);
  lastActiveTime = now;
  if (!SocialLoginFinished) return;
  if (secondsAway > maxSecondsAway) {  // For example, because a laptop was asleep or the clock was changed.
    isLobbyStale = shouldResume = true;
    networkGraceEnd = now + NetworkWakeSeconds;
  }
  if (!shouldResume || !services->UiManager->PopupQueue.IsLobbyOpen()) return;
  shouldResume = false;
  services->Session.ResumeSequence.Boot();
}

// Reloads the lobby in the same way as after a battle, so that the page, its numbers and the messages are up to date.
// Waits until the player has finished what they are doing.
void Root::ReloadLobby() {
  if (!isLobbyStale) return;
  Ref<Lib::Ui::MainFrameMiddleController> page =
      services->UiManager->GetController<Lib::Ui::MainFrameController>()->GetMiddleContent();
  bool isWriting = std::ranges::any_of(page->Owner()->FindAllInChildren<Engine::TextField>(),
                                       [](const auto& field) { return !field->Value().empty(); });
  if (isWriting || !page->CanClose() || !Engine::Input.Touches().empty())
    return services->UiManager->PopupQueue.Add(IfAlive(this, [this] { ReloadLobby(); }), AfterAll);
  isLobbyStale = false;
  services->GameEvents.Init();
  services->GameEvents.TriggerChange();
  const std::string& pageName = page->Name();
  bool isMap = pageName.starts_with("PveContent");  // The map fades to black while its region is loading.
  using Transition = Lib::Ui::LoadSceneParam::Transition;
  // "CancelAutomaticActions" prevents the map from offering the next mission automatically.
  services->UiManager->LoadScene(
      KvUiConfig::Scene::Map,
      {.Data = std::map<std::string, std::string>{{"CancelAutomaticActions", "versuswindow"}},
       .UsedTransition = isMap ? std::optional(Transition{KvUiConfig::Transition::FadeInFadeOut}) : std::nullopt,
       .MainFrameSection = isMap ? "Battle" : pageName.substr(0, pageName.find("Content"))});
}

std::string Root::GetText(std::string_view key) { return services->Text.GetText(key); }

void Root::OpenMessage(const std::string& title, const std::string& message, int code, std::function<void()> onConfirm,
                       std::string_view button) {
  bool closesImmediately = onConfirm != nullptr;  // `onConfirm` may open the next window.
  Ui::UiMessageBox::OpenMessage(title, message, std::move(onConfirm), closesImmediately, code, button);
}

void Root::OpenConsentWindow(std::function<void()> onAgree) {
  services->UiManager->WindowManager.OpenWindow(KvUiConfig::Window::GDPRWindow, Ui::GdprParams{std::move(onAgree)},
                                                {.ToFrontLayer = true});
}

void Root::OpenUrl(const std::string& url) { Engine::Device.OpenUrl(url); }

std::optional<std::string> Root::ReadInstalledWorld() {
  try {
    return Engine::World::Current().Assets.Read("Data/gamedb", ".json");
  } catch (const std::exception& error) {
    Engine::Log(Engine::Severity::Warning, std::string("Can't read the installed game database: ") + error.what());
    return std::nullopt;
  }
}

void Root::DeleteSavedData() {
  services->Tutorial.DeleteSavedTutorial();
  ResetCallback::DeleteSavedData(services->DataSaver);
}

// Uses a monotonic clock, because the device may correct its date and time as soon as it has a network connection.
static Engine::Coroutine ResumeAfterSecond(std::function<void()> resume) {
  co_await Engine::RealSeconds(1);
  resume();
}

// Tells the player about a network error. Details of an unreadable response are only logged, because they don't help
// the player: often, the response is the login page of a public Wi-Fi network.
void Root::OnNetError(const Net::NetError& error) {
  using Net::ServerConnection;
  // A device may need a few seconds to connect after waking up. Try again instead of showing a message.
  int64_t remainingGracePeriod = networkGraceEnd - SystemTime::UtcNow();
  bool wasClockSetBack = remainingGracePeriod > NetworkWakeSeconds;
  bool isWakingUp = remainingGracePeriod > 0 && !wasClockSetBack;
  if (error.Code == ServerConnection::NO_NETWORK && error.Resume && isWakingUp) {
    Engine::Run(this, ResumeAfterSecond(error.Resume));
    return;
  }
  bool isUnreadable = error.Code == ServerConnection::FAILED_TO_PARSE;
  bool isOutdated = error.Code == ServerConnection::VERSION_ERR || error.Code == ServerConnection::SIGNATURE_ERR;
  std::string message = isUnreadable ? GetText("STR_NO_SERVER") : Lib::Ui::TranslateIfKey(error.Message);
  const char* button = error.Resume ? "STR_RETRY" : "STR_OK";
  if (isOutdated) button = "STR_TO_STORE";
  OpenMessage(GetText("STR_WINDOW_ERROR"), message, error.Code, error.Resume, button);
}

// While the game is still starting, it can use the new game database without a restart.
void Root::OnNewWorldVersion(const std::string&, Net::Session::WorldChangeHandling& handling) {
  if (!BootFinished) handling.CancelRestart = true;
}

// Called if a request had no effect. Reloads the HUD, because it may be waiting for coins that won't arrive.
void Root::OnOutdatedRequest(const std::string& text) {
  if (Ref<Ui::MainHudController> hud = Ui::HudHelper::GetHud()) hud->Load();
  // If the game's version has changed, the session shows a message of its own.
  if (text != "STR_WARNING_VERSION_CHANGED") OpenMessage("", GetText(text), NoErrorCode, nullptr, "STR_OK");
}

void Root::OnUserDesync() {
  if (!BootFinished) return Restart();
  bool isBattleLost = services->Session.Queue->IsBattleInFlight();
  OpenMessage("", GetText(isBattleLost ? "STR_WARNING_BATTLE_LOST" : "STR_WARNING_USER_CHANGED"), NoErrorCode,
              IfAlive(this, [this] { Restart(); }), "STR_RESTART");
}

// Finishes starting the game. If this fails, shows a message that lets the player try again.
Engine::Coroutine Root::FinishStart() {
  Engine::CoroutineHandle startCoroutine = Engine::Run(this, OnBootFinished());
  co_await startCoroutine;
  if (!SocialLoginFinished)
    OpenMessage(
        "", GetText("STR_START_FAILED"), NoErrorCode, [this] { Restart(); }, "STR_RESTART");
}

Engine::Coroutine Root::OnBootFinished() {
  Net::Session& session = services->Session;
  services->UiManager->Context.User = session.User.get();
  services->UiManager->Tutorial = &services->Tutorial;
  services->Tutorial.Init(Tut::KvTutorial::Create(services->UiManager->Context));
  LevelLoadingVisual::SetClientAndUserID();
  session.Actions.Accounts->CheckAgreement([this](const Net::Api::CheckAgreementResponse& agreement) {
    services->PersistentData.PushData(KvUiConfig::DataKey::GdprServerTimestamp, agreement.AgreementTimeStamp);
  });
  services->IapController.Init();
  RestartAction.Add(this, [this] {
    services->Session.User->Events.ReleaseAllEvents();
    services->IapController.OnDestroy();
  });
  StartThirdPartyServices();
  services->Res->ObjectPool->PoolTransform = Engine::Object::New("ObjectPool");
  services->Res->ObjectPool->PoolTransform->Keep();

  StartupTimer::LogStep("third-party services");

  services->BundlesDownloader->Init();
  co_await services->BundlesDownloader->Download();
  StartupTimer::LogStep("asset bundles");

  TickLoading();
  services->Sound->LoadSoundDef();
  co_await Engine::NextFrame();
  StartupTimer::LogStep("sounds");

  TickLoading();
  co_await services->Localizator.ReloadTextsFilesFromServer();
  StartupTimer::LogStep("texts");

  TickLoading();
  co_await Engine::NextFrame();  // Shows the progress before the next step, which takes a while.

  services->UiManager->DoPostInit();
  StartupTimer::LogStep("the lobby's frame");
  double poolingStart = Engine::Clock::RealSeconds();
  Ref<Lib::Ui::KvUiCache> cache = Owner()->Add<Lib::Ui::KvUiCache>();
  // To start faster, don't create the clan page for players who can't open it yet.
  if (!Ui::IsClanUnlocked(*services->Session.User)) cache->LockedSection = "ClansContent";
  co_await cache->Cache([] {});
  AnalyticsManager::Instance().TrackPoolingTime(float(Engine::Clock::RealSeconds() - poolingStart));
  StartupTimer::LogStep("screens loaded");

  services->GameEvents.Init();
  SocialLoginFinished = true;
  if (services->Tutorial.CanStartNextTutMission()) {
    services->Tutorial.StartFlow(Tut::FlowV3::Origin::Boot, [this] { services->IapController.Start(); });
    PerformDeeplinking(/*isResumed*/ false);
  } else {
    OpenLobby();
  }
}

// Starts the third-party services with the player's public ID. The player's secret key, which serves as their login, is
// only passed to the store and to the attribution service, which validate purchases.
void Root::StartThirdPartyServices() {
  const std::string& playerId = services->Session.User->Profile.Id;
  const Net::ConsentSettings& consent = services->Session.Consent;
  CrashReporterLayer::Init(/*projectId*/ "", Version_Platform::Version(), playerId);
  if (auto analytics = AGame::Service<IAnalytics>()) analytics->SessionStart(playerId);
  services->AdController.Init(playerId);
  AttributionLayer::SetEnabled(consent.Has("appsflyer"));

  auto network = AGame::Service<ISocialNetwork>();
  if (!network || network->IsInitialized()) return;
  network->Init([self = Ref<Root>(this), network, isAllowed = consent.Has("facebook")] {
    if (!isAllowed) return network->LogOut();
    network->ActivateApp();
    if (!network->IsLoggedIn()) return;
    constexpr bool overwrite = false;
    network->RefreshAccessToken([self](const std::string& userId, const std::string& token) {
      if (self && !token.empty()) self->services->Session.Actions.Accounts->FacebookLogin(userId, token, overwrite, {});
    });
  });
}

void Root::OpenLobby() {
  services->UiManager->EventDispatcher.Any.Add<&Root::OnUiEvent>(this);
  std::any sceneData;
  if (services->GameEvents.ShowEventOnStartup())
    sceneData = std::map<std::string, std::string>{{"WindowToOpen", KvUiConfig::Window::EventInfoWindow}};
  TickLoading();
  services->UiManager->LoadScene(
      KvUiConfig::Scene::Map,
      {.Data = sceneData,
       .OnFinished = IfAlive(this, [this] { FinishLoad(); }),
       .MainFrameSection = services->Experimentation.Passes(Experimentation::LandingScreen) ? "Landing" : "Battle"});
}

void Root::OnUiEvent(const Lib::Ui::Evt::Event& event) {
  if (event.Type != Lib::Ui::Evt::Types::UiSceneLoaded || event.Param != KvUiConfig::Scene::Map) return;
  services->UiManager->EventDispatcher.Any.Remove<&Root::OnUiEvent>(this);
  LevelLoadingVisual::Hide();
}

void Root::FinishLoad() {
  StartupTimer::LogStep("lobby");
  PerformDeeplinking(/*isResumed*/ false);
  services->IapController.Start();
  TickLoading();
}

// Follows the link that opened the game and, on a new device, the link that led to its installation.
void Root::PerformDeeplinking(bool isResumed) {
  auto makeHandler = [this](auto resolveLink) {
    return IfAlive(this, [this, resolveLink](const std::string& link) { resolveLink(services->DeepLinker, link); });
  };
  Ref<ISocialNetwork> network = AGame::Service<ISocialNetwork>();
  if (!network) return;
  network->GetAppLink(makeHandler(DeepLink::ResolveFacebookApplink));
  if (!isResumed) network->FetchDeferredAppLink(makeHandler(DeepLink::ResolveFacebookDeferredApplink));
}

}  // namespace App
