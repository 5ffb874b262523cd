#include "net/boot_steps.h"

#include "base/logging.h"
#include "common/experimentation.h"
#include "common/startup_timer.h"
#include "common/www_requests.h"
#include "engine/system/url.h"
#include "net/account_actions.h"
#include "net/session.h"
#include "net/sign_in_actions.h"

namespace App::Net {

namespace {

using Listener = BootSequence::Listener;

// Opens the window that asks for the player's privacy consent, unless they have already given it.
void RequestConsent(Session& session, Listener onFinished) {
  session.Services.Scheduler
      .Add([&session, queue = Ref<ServerQueue>(session.Queue.get()), onFinished](int64_t) {
        if (!queue) return;  // The game has restarted in the meantime.
        // Use these defaults until the player's own settings arrive with the profile.
        session.Consent.settings.Clear();
        for (const char* service : {"facebook", "appsflyer"}) session.Consent.settings.Set(service, true);
        session.Consent.settings.Set("onesignal", false);
        const Engine::Settings& saved = session.Services.DataSaver;
        if (saved.HasKey("GdprAgreed") && saved.HasKey("Gdpr2Agreed")) onFinished({});
        else session.Services.Shell.OpenConsentWindow([onFinished] { onFinished({}); });
      })
      .Once();
}

Api::GetExperimentsRequest MakeExperimentsRequest() {
  return {.Experiments = {std::begin(Experimentation::All), std::end(Experimentation::All)}};
}

void DownloadUserProfile(Session& session, Listener onFinished) {
  session.User.reset();
  session.UserProfile = std::make_unique<Usr::Data::UserProfile>();
  session.UserProfile->Key = session.UserKey();
  session.UserUpdater = std::make_unique<UserUpdater>(session);
  auto onExperiments = [&session, onFinished](const Api::GetExperimentsResponse& response) {
    session.Services.Experimentation.Data = response.experiments;
    onFinished({});
  };
  // `Client` is a request with data about this device. It needs no response handler: the server's reply contains the
  // profile, and `UserUpdater` stores it. This request is delayed, so that it is sent together with the next one.
  session.Queue->AcceptRequest(session.Client, /*handler*/ {}, /*isDelayed*/ true);
  session.Queue->AcceptRequest(MakeExperimentsRequest(), onExperiments, /*isDelayed*/ false);
}

// Loads the version of the game database that the server uses. Downloads it if this device doesn't have it.
class DataUpdater {
public:
  explicit DataUpdater(Session& session) : session(session) {}

  void Start(Listener listener) {
    onFinished = std::move(listener);
    downloadCount = 0;
    std::optional<std::string> storedWorld;
    if (session.Store.ReadWorldVersion() == session.WorldVersion) storedWorld = ReadStoredWorld();
    if (storedWorld) LoadWorld(*storedWorld);
    else DownloadWorld();
  }

private:
  // Returns the cached copy. If it is gone, returns the installed one, which may be a different version.
  std::optional<std::string> ReadStoredWorld() {
    std::optional<std::string> cachedWorld = session.Store.ReadCachedWorld();
    bool wasEverCached = !session.WorldVersion.empty();
    if (cachedWorld || !wasEverCached) return cachedWorld;
    return session.Services.Shell.ReadInstalledWorld();
  }

  void LoadWorld(const std::string& world) {
    try {
      Db::JSONDataFactory factory;
      if (const std::string& key = session.Services.ServerController.DatabaseKey; !key.empty()) factory.Id = key;
      session.Data = factory.Create(world);
    } catch (const std::exception& error) {
      session.Store.ClearCachedWorld();
      if (downloadCount > 0) return Fail(error.what(), -1);
      Dbg::Logging::Get("net").Error(std::string("The stored game database can't be read: ") + error.what());
      return DownloadWorld();
    }
    bool isExpectedVersion = session.WorldVersion.empty() || session.Data->Version == session.WorldVersion;
    if (isExpectedVersion) onFinished({});
    else DownloadWorld();
  }

  void DownloadWorld() {
    constexpr int maxDownloads = 2;
    if (downloadCount == maxDownloads) {
      std::string receivedVersion = session.Data ? session.Data->Version : "none";
      return Fail("The server announced version " + session.WorldVersion + " of the game database and sent version " +
                      receivedVersion,
                  ServerConnection::WORLD_DOWNLOAD_ERR);
    }
    downloadCount++;
    std::string url =
        session.Services.ServerController.Url + "/world?version=" + Engine::UrlEncode(session.WorldVersion);
    auto request = WwwRequests::CreateServerGetRequest(url);
    request.IsIdempotent = true;
    currentCall = session.Services.Http.Start(std::move(request), [this](const Engine::HttpCall& call) {
      if (!call.Error.empty()) return Fail(call.Error, ServerConnection::WORLD_DOWNLOAD_ERR);
      if (call.Body.empty())
        return Fail("Data downloaded but doesn't contain world string!", ServerConnection::WORLD_DOWNLOAD_ERR);
      std::string world;
      try {
        world = WwwRequests::GetResponse(call);
      } catch (const std::exception& error) {
        return Fail(error.what(), -1);
      }
      session.Store.SaveWorldToCache(world, session.WorldVersion);
      LoadWorld(world);
    });
  }

  void Fail(const std::string& message, int code) { onFinished({.IsOk = false, .Message = message, .Code = code}); }

  Session& session;
  Listener onFinished;
  int downloadCount = 0;
  std::shared_ptr<const Engine::HttpCall> currentCall;
};

void FinalizeUser(Session& session, Listener onFinished) {
  Usr::Data::UserProfile& profile = *session.UserProfile;
  profile.Key = session.UserKey();  // If the player is new, the server has just sent this key.
  profile.Cards.SetUnitDefinitions(*session.Data);
  profile.QuestProgress.RemoveUnknown(*session.Data);
  profile.Progress.UpdateMapProgress(*session.Data);
  session.User = std::make_unique<Usr::User>(profile, *session.Data);
  session.User->Actions = &session.Actions;
  session.User->HasFeature = [&flags = session.Services.Experimentation](std::string_view flag) {
    return flags.Passes(flag);
  };
  onFinished({});
}

void RefreshUserProfile(Session& session, Listener onFinished) {
  // The first request is delayed, so that both are sent together.
  session.Queue->AcceptRequest(
      MakeExperimentsRequest(),
      [&session](const Api::GetExperimentsResponse& response) {
        session.Services.Experimentation.Data = response.experiments;
      },
      /*isDelayed*/ true);
  session.Queue->AcceptRequest(
      Api::RefreshRequest{}, [onFinished](const Api::EmptyResponse&) { onFinished({}); }, /*isDelayed*/ false);
}

// Wraps a step so that its duration is logged (see StartupTimer).
BootSequence::BootStep MeasureStep(const char* name, BootSequence::BootStep step) {
  return [=](Listener onFinished) {
    step([=](const StepResult& result) {
      StartupTimer::LogStep(name);
      onFinished(result);
    });
  };
}

}  // namespace

std::vector<BootSequence::BootStep> BootSteps(Session& session) {
  auto dataUpdater = std::make_shared<DataUpdater>(session);
  return {MeasureStep("consent", [&](Listener onFinished) { RequestConsent(session, std::move(onFinished)); }),
          MeasureStep("profile", [&](Listener onFinished) { DownloadUserProfile(session, std::move(onFinished)); }),
          MeasureStep("game database", [=](Listener onFinished) { dataUpdater->Start(std::move(onFinished)); }),
          MeasureStep("player", [&](Listener onFinished) { FinalizeUser(session, std::move(onFinished)); })};
}

std::vector<BootSequence::BootStep> ResumeSteps(Session& session) {
  return {[&](Listener onFinished) { RefreshUserProfile(session, std::move(onFinished)); }};
}

}  // namespace App::Net
