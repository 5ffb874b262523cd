#include "services/doubles.h"

#include <cstdio>

#include "base/text.h"
#include "engine/core/routine.h"
#include "services/double.h"
#include "services/services.h"

namespace App {
namespace {

class AnalyticsDouble final : public Double<IAnalytics> {
  void SessionStart(const std::string& playerId) override {
    doubles->Call("IAnalytics.SessionStart", Json::List({playerId}));
  }
  void LogEvent(const std::string& name, const Json& parameters) override {
    doubles->Call("IAnalytics.LogEvent", Json::List({name, parameters}));
  }
  void SetUserProperty(const std::string& name, const std::string& value) override {
    doubles->Call("IAnalytics.SetUserProperty", Json::List({name, value}));
  }
  void SetCurrentScreen(const std::string& screen, const std::string&) override {
    doubles->Call("IAnalytics.SetCurrentScreen", Json::List({screen}));
  }
};

class AttributionDouble final : public Double<IAttribution> {
  void Start(const std::string&) override { doubles->Call("IAttribution.Start", Json::List({"<key>"})); }
  void SetEnabled(bool enabled) override { doubles->Call("IAttribution.SetEnabled", Json::List({enabled})); }
  void TrackEvent(const std::string& name, const Json& texts) override {
    doubles->Call("IAttribution.TrackEvent", Json::List({name, texts}));
  }
  void SetCurrencyCode(const std::string& code) override {
    doubles->Call("IAttribution.SetCurrencyCode", Json::List({code}));
  }
  void ValidatePurchase(const StoreReceipt&, const std::string& revenue, const std::string& currency,
                        const std::string& orderId) override {
    doubles->Call("IAttribution.ValidatePurchase", Json::List({revenue, currency, orderId}));
  }
};

class SocialNetworkDouble final : public Double<ISocialNetwork> {
  using Link = std::function<void(const std::string& link)>;
  static std::string Text(JsonView answer) { return answer.IsText() ? answer.Text() : ""; }

  void Init(std::function<void()> initialized) override {
    doubles->Call("ISocialNetwork.Init", {}, [=, this](JsonView, const std::string& error) {
      isInitialized = error.empty();
      if (isInitialized && initialized) initialized();
    });
  }
  bool IsInitialized() const override { return isInitialized; }
  void ActivateApp() override { doubles->Call("ISocialNetwork.ActivateApp"); }
  void LogAppEvent(const std::string& name, const Json& parameters) override {
    doubles->Call("ISocialNetwork.LogAppEvent", Json::List({name, parameters}));
  }
  bool IsLoggedIn() const override { return !token.empty(); }
  void LogIn(const std::vector<std::string>& permissions,
             std::function<void(const std::string&, const std::string&)> finished) override {
    doubles->Call("ISocialNetwork.LogIn", Json::List({Extensions::JoinToString(permissions)}),
                  [=, this](JsonView answer, const std::string&) {
                    token = Text(answer["token"]);
                    finished(Text(answer["userId"]), token);
                  });
  }
  void LogOut() override {
    doubles->Call("ISocialNetwork.LogOut");
    token.clear();
  }
  void RefreshAccessToken(std::function<void(const std::string& userId, const std::string& token)> refreshed) override {
    doubles->Call("ISocialNetwork.RefreshAccessToken", {}, [=, this](JsonView answer, const std::string&) {
      token = Text(answer["token"]);
      refreshed(Text(answer["userId"]), token);
    });
  }
  void GetAppLink(Link found) override {
    doubles->Call("ISocialNetwork.GetAppLink", {}, [=](JsonView answer, const std::string&) { found(Text(answer)); });
  }
  void FetchDeferredAppLink(Link found) override {
    doubles->Call("ISocialNetwork.FetchDeferredAppLink", {},
                  [=](JsonView answer, const std::string&) { found(Text(answer)); });
  }

  bool isInitialized = false;
  std::string token;
};

// Who may sign in says so by their id: {"IGameService.Authenticate": "g-17"}.
class GameServiceDouble final : public Double<IGameService> {
  void Activate() override { doubles->Call("IGameService.Activate"); }
  void Authenticate(std::function<void(bool)> finished) override {
    doubles->Call("IGameService.Authenticate", {}, [=, this](JsonView answer, const std::string&) {
      userId = answer.IsText() ? answer.Text() : "";
      finished(IsAuthenticated());
    });
  }
  bool IsAuthenticated() const override { return !userId.empty(); }
  std::string UserId() const override { return userId; }
  void SignOut() override {
    doubles->Call("IGameService.SignOut");
    userId.clear();
  }
  void ReportProgress(const std::string& achievement, int percent) override {
    doubles->Call("IGameService.ReportProgress", Json::List({achievement, percent}));
  }
  void ReportScore(const std::string& leaderboard, int64_t score) override {
    doubles->Call("IGameService.ReportScore", Json::List({leaderboard, score}));
  }
  void ShowLeaderboard(const std::string& leaderboard) override {
    doubles->Call("IGameService.ShowLeaderboard", Json::List({leaderboard}));
  }
  void ShowAchievements() override { doubles->Call("IGameService.ShowAchievements"); }

  std::string userId;
};

class ScreenRecorderDouble final : public Double<IScreenRecorder> {
  void StartRecording(const std::string&, int framesPerSecond) override {
    doubles->Call("IScreenRecorder.StartRecording", Json::List({framesPerSecond}));
  }
  void TrackEvent(const std::string& name) override { doubles->Call("IScreenRecorder.TrackEvent", Json::List({name})); }
};

class CrashReporterDouble final : public Double<ICrashReporter> {
  void Start(const std::string& projectId, const std::string& version, const std::string&) override {
    doubles->Call("ICrashReporter.Start", Json::List({projectId, version, "<key>"}));
  }
};

}  // namespace

Ref<Doubles> Doubles::Start(JsonView script, std::filesystem::path folder) {
  Ref<Engine::Object> house = Engine::Object::New("Doubles");
  Ref<Doubles> doubles = house->Add<Doubles>();
  doubles->Folder = std::move(folder);
  for (auto [what, answers] : script) {
    std::deque<Json>& list = doubles->answers[std::string(what)];
    if (!answers.IsList()) list.emplace_back(answers);
    else
      for (auto [index, answer] : answers) list.emplace_back(answer);
  }
  AddAdsDouble(*house);
  AddStoreDouble(*house);
  house->Add<AnalyticsDouble>();
  house->Add<AttributionDouble>();
  house->Add<SocialNetworkDouble>();
  house->Add<GameServiceDouble>();
  house->Add<ScreenRecorderDouble>();
  house->Add<CrashReporterDouble>();
  return doubles;
}

void Doubles::Call(std::string_view what, Json arguments, Answered answered) {
  std::string line = Json::Object({{"call", Json(what)}, {"with", std::move(arguments)}}).Write();
  if (Log) Log(line);
  else std::puts(line.c_str());

  Json reply;
  if (auto known = answers.find(what); known != answers.end() && !known->second.empty()) {
    reply = known->second.front();
    if (known->second.size() > 1) known->second.pop_front();
  }
  if (!answered || !reply["silent"].IsNull()) return;
  bool isPlain = reply["answer"].IsAbsent() && reply["error"].IsAbsent() && reply["after"].IsAbsent();
  float delay = reply["after"].IsNull() ? 0 : reply["after"].Float();
  Engine::CallLater(this, delay,
                    [answered, answer = isPlain ? reply : Json(reply["answer"]),
                     error = reply["error"].IsText() ? reply["error"].Text() : ""] { answered(answer, error); });
}

}  // namespace App
