#include "services/doubles.h"

#include <cstdio>

#include "engine/core/routine.h"
#include "framework/service_locator.h"
#include "services/services.h"

namespace App {
namespace {

template <class Service>
class Double : public Kelvar::AServiceManager<Service> {
public:
  void Created() override {  // It is found only when it knows who plays it.
    doubles = this->template Get<Doubles>();
    Kelvar::AServiceManager<Service>::Created();
  }

protected:
  Ref<Doubles> doubles;
};

class AdsDouble final : public Double<IAds> {
  void InitializeMediation(const std::string& playerId, bool hasConsent) override {
    doubles->Call("IAds.InitializeMediation", Json::List({playerId, hasConsent}));
  }
  // There is one to show whenever the script says what becomes of it.
  bool IsRewardedVideoReady() const override { return doubles->Knows("IAds.ShowRewardedVideo"); }
  bool IsInterstitialReady() const override { return doubles->Knows("IAds.ShowInterstitial"); }
  bool ShowRewardedVideoIfReady(const std::string& place) override {
    if (!IsRewardedVideoReady()) return false;
    doubles->Call("IAds.ShowRewardedVideo", Json::List({place}), [this, place](JsonView answer, const std::string&) {
      OnRewardedVideoResult(place, answer.IsText() && answer.Text() == "watched");
    });
    return true;
  }
  bool ShowInterstitialIfReady(const std::string& place) override {
    if (!IsInterstitialReady()) return false;
    doubles->Call("IAds.ShowInterstitial", Json::List({place}), [this](JsonView, const std::string&) { OnInterstitialClosed(); });
    return true;
  }
};

class AnalyticsDouble final : public Double<IAnalytics> {
  void SessionStart(const std::string& playerId) override { doubles->Call("IAnalytics.SessionStart", Json::List({playerId})); }
  void LogEvent(const std::string& name, const Json& parameters) override { doubles->Call("IAnalytics.LogEvent", Json::List({name, parameters})); }
};

class AttributionDouble final : public Double<IAttribution> {
  void SetEnabled(bool enabled) override { doubles->Call("IAttribution.SetEnabled", Json::List({enabled})); }
  void TrackEvent(const std::string& name, const Json& texts) override { doubles->Call("IAttribution.TrackEvent", Json::List({name, texts})); }
  void SetCurrencyCode(const std::string& code) override { doubles->Call("IAttribution.SetCurrencyCode", Json::List({code})); }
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
    doubles->Call("ISocialNetwork.FetchDeferredAppLink", {}, [=](JsonView answer, const std::string&) { found(Text(answer)); });
  }

  bool isInitialized = false;
  std::string token;
};

}  // namespace

Ref<Doubles> Doubles::Start(JsonView script) {
  Ref<Engine::Object> house = Engine::Object::New("Doubles");
  Ref<Doubles> doubles = house->Add<Doubles>();
  for (auto [what, answers] : script) {
    std::deque<Json>& list = doubles->answers[std::string(what)];
    if (!answers.IsList()) list.emplace_back(answers);
    else for (auto [index, answer] : answers) list.emplace_back(answer);
  }
  house->Add<AdsDouble>();
  house->Add<AnalyticsDouble>();
  house->Add<AttributionDouble>();
  house->Add<SocialNetworkDouble>();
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
  Engine::CallLater(this, delay, [answered, answer = isPlain ? reply : Json(reply["answer"]), error = reply["error"].IsText() ? reply["error"].Text() : ""] {
    answered(answer, error);
  });
}

}  // namespace App
