/*
 * Answers the game's calls to third-party services from a script, and defines the fakes that need
 * little more than that. Start turns the script into one queue of responses per method, then adds
 * the fakes to the same object, where they look up the FakeServices component. A fake passes the
 * method's name and arguments to Call, which logs them, takes the next response and schedules the
 * callback. The login states of the fakes are set in these callbacks, so they change only once the
 * response has arrived.
 */
#include "services/fake_services.h"

#include <cstdio>

#include "base/text.h"
#include "engine/core/coroutine.h"
#include "services/fake_service.h"
#include "services/services.h"

namespace App {
namespace {

// Passes no callbacks, so a script can't influence it. Its calls just appear in the log.
class FakeAnalytics final : public FakeService<IAnalytics> {
  void SessionStart(const std::string& playerId) override {
    fakes->Call("IAnalytics.SessionStart", Json::List({playerId}));
  }
  void LogEvent(const std::string& name, const Json& parameters) override {
    fakes->Call("IAnalytics.LogEvent", Json::List({name, parameters}));
  }
  void SetUserProperty(const std::string& name, const std::string& value) override {
    fakes->Call("IAnalytics.SetUserProperty", Json::List({name, value}));
  }
  void SetCurrentScreen(const std::string& screen, const std::string&) override {
    fakes->Call("IAnalytics.SetCurrentScreen", Json::List({screen}));
  }
};

class FakeAttribution final : public FakeService<IAttribution> {
  // A fixed text is logged in place of the argument, which keeps the real value out of the log.
  void Start(const std::string&) override { fakes->Call("IAttribution.Start", Json::List({"<key>"})); }
  void SetEnabled(bool enabled) override { fakes->Call("IAttribution.SetEnabled", Json::List({enabled})); }
  void TrackEvent(const std::string& name, const Json& texts) override {
    fakes->Call("IAttribution.TrackEvent", Json::List({name, texts}));
  }
  void SetCurrencyCode(const std::string& code) override {
    fakes->Call("IAttribution.SetCurrencyCode", Json::List({code}));
  }
  // The receipt isn't logged, only the three texts that come with it.
  void ValidatePurchase(const StoreReceipt&, const std::string& revenue, const std::string& currency,
                        const std::string& orderId) override {
    fakes->Call("IAttribution.ValidatePurchase", Json::List({revenue, currency, orderId}));
  }
};

// The token is the whole login state: IsLoggedIn is true exactly while it isn't empty.
class FakeSocialNetwork final : public FakeService<ISocialNetwork> {
  using LinkCallback = std::function<void(const std::string& link)>;
  // Turns a missing or non-text value into "", so that a response without the expected fields
  // reads as empty strings.
  static std::string Text(JsonView response) { return response.IsText() ? response.Text() : ""; }

  void Init(std::function<void()> onInitialized) override {
    fakes->Call("ISocialNetwork.Init", {}, [=, this](JsonView, const std::string& error) {
      // An unscripted call has no error and so counts as a success. With {"error": "offline"} the
      // network stays uninitialized, and onInitialized isn't called.
      isInitialized = error.empty();
      if (isInitialized && onInitialized) onInitialized();
    });
  }
  bool IsInitialized() const override { return isInitialized; }
  void ActivateApp() override { fakes->Call("ISocialNetwork.ActivateApp"); }
  void LogAppEvent(const std::string& name, const Json& parameters) override {
    fakes->Call("ISocialNetwork.LogAppEvent", Json::List({name, parameters}));
  }
  bool IsLoggedIn() const override { return !token.empty(); }
  void LogIn(const std::vector<std::string>& permissions,
             std::function<void(const std::string&, const std::string&)> onFinished) override {
    // A login is scripted as {"token": "t1", "userId": "u5"}. Without a token the player stays
    // logged out, and onFinished still runs, with empty texts. The error message isn't passed on.
    fakes->Call("ISocialNetwork.LogIn", Json::List({Extensions::JoinToString(permissions)}),
                [=, this](JsonView response, const std::string&) {
                  // Set before onFinished runs, so that IsLoggedIn already gives the new state
                  // inside it.
                  token = Text(response["token"]);
                  onFinished(Text(response["userId"]), token);
                });
  }
  void LogOut() override {
    fakes->Call("ISocialNetwork.LogOut");
    // Logging out takes effect at once and doesn't wait for a response.
    token.clear();
  }
  void RefreshAccessToken(
      std::function<void(const std::string& userId, const std::string& token)> onRefreshed) override {
    fakes->Call("ISocialNetwork.RefreshAccessToken", {}, [=, this](JsonView response, const std::string&) {
      // The old token is replaced in any case, so a response without a token logs the player out.
      token = Text(response["token"]);
      onRefreshed(Text(response["userId"]), token);
    });
  }
  void GetAppLink(LinkCallback onFound) override {
    fakes->Call("ISocialNetwork.GetAppLink", {},
                [=](JsonView response, const std::string&) { onFound(Text(response)); });
  }
  void FetchDeferredAppLink(LinkCallback onFound) override {
    fakes->Call("ISocialNetwork.FetchDeferredAppLink", {},
                [=](JsonView response, const std::string&) { onFound(Text(response)); });
  }

  bool isInitialized = false;
  std::string token;
};

// The scripted response to Authenticate is the player's ID, or nothing if the login should fail:
// {"IGameService.Authenticate": "g-17"}.
class FakeGameService final : public FakeService<IGameService> {
  void Activate() override { fakes->Call("IGameService.Activate"); }
  void Authenticate(std::function<void(bool)> onFinished) override {
    fakes->Call("IGameService.Authenticate", {}, [=, this](JsonView response, const std::string&) {
      // Set before onFinished, which reports the state that follows from it: "g-17" gives true. A
      // failed attempt also clears the ID of an earlier login.
      userId = response.IsText() ? response.Text() : "";
      onFinished(IsAuthenticated());
    });
  }
  bool IsAuthenticated() const override { return !userId.empty(); }
  std::string UserId() const override { return userId; }
  void SignOut() override {
    fakes->Call("IGameService.SignOut");
    userId.clear();
  }
  void ReportProgress(const std::string& achievement, int percent) override {
    fakes->Call("IGameService.ReportProgress", Json::List({achievement, percent}));
  }
  void ReportScore(const std::string& leaderboard, int64_t score) override {
    fakes->Call("IGameService.ReportScore", Json::List({leaderboard, score}));
  }
  void ShowLeaderboard(const std::string& leaderboard) override {
    fakes->Call("IGameService.ShowLeaderboard", Json::List({leaderboard}));
  }
  void ShowAchievements() override { fakes->Call("IGameService.ShowAchievements"); }

  std::string userId;
};

class FakeScreenRecorder final : public FakeService<IScreenRecorder> {
  void StartRecording(const std::string&, int framesPerSecond) override {
    fakes->Call("IScreenRecorder.StartRecording", Json::List({framesPerSecond}));
  }
  void TrackEvent(const std::string& name) override { fakes->Call("IScreenRecorder.TrackEvent", Json::List({name})); }
};

class FakeCrashReporter final : public FakeService<ICrashReporter> {
  void Start(const std::string& projectId, const std::string& version, const std::string& userId) override {
    fakes->Call("ICrashReporter.Start", Json::List({projectId, version, userId}));
  }
};

}  // namespace

// The order matters: the FakeServices component must exist before the fakes, because they look it
// up when they are created. The folder and the responses are filled in before that too, since the
// game may call a fake as soon as it's registered.
Ref<FakeServices> FakeServices::Start(JsonView script, std::filesystem::path folder) {
  Ref<Engine::Object> services = Engine::Object::New("FakeServices");
  Ref<FakeServices> fakes = services->Add<FakeServices>();
  fakes->Folder = std::move(folder);
  for (auto [method, scriptedResponses] : script) {
    // Creates the entry even for an empty list, so HasResponse is then true while Call finds an
    // empty queue and answers with nothing.
    std::deque<Json>& responseQueue = fakes->responses[std::string(method)];
    // A list is read as successive responses. An answer that is itself a list needs a second pair
    // of brackets: [[1, 2]] is the single response [1, 2].
    if (scriptedResponses.IsList()) {
      for (auto [index, response] : scriptedResponses) responseQueue.emplace_back(response);
    } else {
      responseQueue.emplace_back(scriptedResponses);
    }
  }
  AddFakeAds(*services);
  AddFakeStore(*services);
  services->Add<FakeAnalytics>();
  services->Add<FakeAttribution>();
  services->Add<FakeSocialNetwork>();
  services->Add<FakeGameService>();
  services->Add<FakeScreenRecorder>();
  services->Add<FakeCrashReporter>();
  return fakes;
}

void FakeServices::Call(std::string_view method, Json arguments, Callback onResponse) {
  // Written before the response is looked up, so calls without a callback or a script entry are
  // logged too.
  std::string line = Json::Object({{"call", Json(method)}, {"with", std::move(arguments)}}).Write();
  if (Log) Log(line);
  else std::puts(line.c_str());

  Json scriptedResponse;
  if (auto entry = responses.find(method); entry != responses.end() && !entry->second.empty()) {
    std::deque<Json>& responseQueue = entry->second;
    // Copied, because pop_front destroys the original. With ["a", "b"] the first call gets "a",
    // and the later ones get "b". A call without a callback uses up a response as well.
    scriptedResponse = responseQueue.front();
    if (responseQueue.size() > 1) responseQueue.pop_front();  // The last response is repeated.
  }
  if (!onResponse || !scriptedResponse["silent"].IsNull()) return;
  // A scripted response is either the answer itself, or an object with "answer" or "error" and an optional delay in
  // seconds ("after").
  JsonView answer = scriptedResponse["answer"], error = scriptedResponse["error"], delay = scriptedResponse["after"];
  // {"credits": 20} has none of the three keys and is passed on whole. {"answer": "watched",
  // "after": 2} passes on "watched" after two seconds, and {"after": 1} alone passes on an empty
  // answer after one.
  bool isPlainResponse = answer.IsAbsent() && error.IsAbsent() && delay.IsAbsent();
  Json response = isPlainResponse ? scriptedResponse : Json(answer);
  std::string errorMessage = error.IsText() ? error.Text() : "";
  // Even a delay of 0 goes through CallLater, so the callback doesn't run while the caller is
  // still inside Call. The lambda holds copies, because the views above point into a local
  // variable.
  Engine::CallLater(this, delay.IsNull() ? 0 : delay.Float(),
                    [onResponse, response, errorMessage] { onResponse(response, errorMessage); });
}

}  // namespace App
