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

// Opens the window with the privacy consents, unless the player has agreed to them before.
void RequestConsent(Session& session, Listener listener) {
  session.Services.Scheduler
      .Add([&session, queue = Ref<ServerQueue>(session.Queue.get()), listener](int64_t) {
        if (!queue) return;  // The game has restarted in the meantime.
        session.Consent.settings.Clear();
        for (const char* service : {"facebook", "appsflyer"}) session.Consent.settings.Set(service, true);
        session.Consent.settings.Set("onesignal", false);
        const Engine::Settings& saved = session.Services.DataSaver;
        if (saved.HasKey("GdprAgreed") && saved.HasKey("Gdpr2Agreed")) listener({});
        else session.Services.Shell.OpenConsentWindow([listener] { listener({}); });
      })
      .Once();
}

Api::GetExperimentsRequest MakeExperimentsRequest() {
  return {.Experiments = {std::begin(Experimentation::All), std::end(Experimentation::All)}};
}

void DownloadUserProfile(Session& session, Listener listener) {
  session.User.reset();
  session.UserProfile = std::make_unique<Usr::Data::UserProfile>();
  session.UserProfile->Key = session.UserKey();
  session.UserUpdater = std::make_unique<UserUpdater>(session);
  auto onExperiments = [&session, listener](const Api::GetExperimentsResponse& response) {
    session.Services.Experimentation.Data = response.experiments;
    listener({});
  };
  // Both requests are sent together.
  constexpr bool waitForNext = true;
  session.Queue->AcceptRequest(session.Client, {}, waitForNext);
  session.Queue->AcceptRequest(MakeExperimentsRequest(), onExperiments, !waitForNext);
}

// Loads the version of the game database that the server uses. Downloads it if it isn't cached.
class DataUpdater {
public:
  explicit DataUpdater(Session& session) : session(session) {}

  void Start(Listener onFinished) {
    listener = std::move(onFinished);
    downloads = 0;
    std::optional<std::string> cached;
    if (session.Store.ReadWorldVersion() == session.WorldVersion) cached = session.Store.ReadCachedWorld();
    if (cached) Load(*cached);
    else Download();
  }

private:
  void Load(const std::string& world) {
    try {
      Db::JSONDataFactory factory;
      if (const std::string& key = session.Services.ServerController.DatabaseKey; !key.empty()) factory.Id = key;
      session.Data = factory.Create(world);
    } catch (const std::exception& error) {
      session.Store.ClearCachedWorld();
      if (downloads > 0) return Fail(error.what(), -1);
      Dbg::Logging::Get("net").Error(std::string("The cached game database can't be read: ") + error.what());
      return Download();
    }
    if (session.WorldVersion.empty() || session.Data->Version == session.WorldVersion) listener({});
    else Download();
  }

  void Download() {
    constexpr int maxDownloads = 2;
    if (downloads == maxDownloads) {
      std::string found = session.Data ? session.Data->Version : "none";
      return Fail(
          "The server announced version " + session.WorldVersion + " of the game database and sent version " + found,
          ServerConnection::WORLD_DOWNLOAD_ERR);
    }
    downloads++;
    std::string url =
        session.Services.ServerController.Url + "/world?version=" + Engine::UrlEncode(session.WorldVersion);
    auto request = WwwRequests::CreateServerGetRequest(url);
    request.IsIdempotent = true;
    call = session.Services.Http.Start(std::move(request), [this](const Engine::HttpCall& done) {
      if (!done.Error.empty()) return Fail(done.Error, ServerConnection::WORLD_DOWNLOAD_ERR);
      if (done.Body.empty())
        return Fail("Data downloaded but doesn't contain world string!", ServerConnection::WORLD_DOWNLOAD_ERR);
      std::string world;
      try {
        world = WwwRequests::GetResponse(done);
      } catch (const std::exception& error) {
        return Fail(error.what(), -1);
      }
      session.Store.SaveWorldToCache(world, session.WorldVersion);
      Load(world);
    });
  }

  void Fail(const std::string& message, int code) { listener({.IsOk = false, .Message = message, .Code = code}); }

  Session& session;
  Listener listener;
  int downloads = 0;
  std::shared_ptr<const Engine::HttpCall> call;
};

void FinalizeUser(Session& session, Listener listener) {
  Usr::Data::UserProfile& profile = *session.UserProfile;
  profile.Key = session.UserKey();  // The server has just sent it if the player is new.
  profile.Cards.SetUnitDefinitions(*session.Data);
  profile.QuestProgress.RemoveUnknown(*session.Data);
  profile.Progress.UpdateMapProgress(*session.Data);
  session.User = std::make_unique<Usr::User>(profile, *session.Data);
  session.User->Actions = &session.Actions;
  session.User->HasFeature = [&flags = session.Services.Experimentation](std::string_view flag) {
    return flags.Passes(flag);
  };
  listener({});
}

void RefreshUserProfile(Session& session, Listener listener) {
  session.Queue->AcceptRequest(
      MakeExperimentsRequest(),
      [&session](const Api::GetExperimentsResponse& response) {
        session.Services.Experimentation.Data = response.experiments;
      },
      true);
  session.Queue->AcceptRequest(
      Api::RefreshRequest{}, [listener](const Api::EmptyResponse&) { listener({}); }, false);
}

BootSequence::BootStep Timed(const char* name, BootSequence::BootStep step) {
  return [=](Listener listener) {
    step([=](const StepResult& result) {
      StartupTimer::LogStep(name);
      listener(result);
    });
  };
}

}  // namespace

std::vector<BootSequence::BootStep> BootSteps(Session& session) {
  auto dataUpdater = std::make_shared<DataUpdater>(session);
  return {Timed("consent", [&](Listener listener) { RequestConsent(session, std::move(listener)); }),
          Timed("profile", [&](Listener listener) { DownloadUserProfile(session, std::move(listener)); }),
          Timed("game database", [=](Listener listener) { dataUpdater->Start(std::move(listener)); }),
          Timed("player", [&](Listener listener) { FinalizeUser(session, std::move(listener)); })};
}

std::vector<BootSequence::BootStep> ResumeSteps(Session& session) {
  return {[&](Listener listener) { RefreshUserProfile(session, std::move(listener)); }};
}

}  // namespace App::Net
