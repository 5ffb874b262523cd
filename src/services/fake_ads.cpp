/*
 * Simulates an ad provider and assembles the game's ad objects around it. A load or show request
 * goes to FakeServices under its "IAds." name, and the scripted response comes back later as a
 * text. The fake translates that text into the On... notifications inherited from IAdMediation.
 * Offer walls take a longer way, because the game server is told about the earnings before the
 * player is credited. AddFakeAds registers the fake first, then adds the ad components and the
 * manager.
 */
#include <fmt/format.h>

#include "common/www_requests.h"
#include "engine/core/coroutine.h"
#include "engine/system/url.h"
#include "net/session.h"
#include "services/ad_testing.h"
#include "services/ads_manager.h"
#include "services/fake_service.h"
#include "services/iron_source.h"
#include "ui/ui_manager.h"

namespace App {

using namespace Kelvar::Adverts;
using namespace Kelvar::Adverts::IronSourceAds;

namespace {

// A fake ad service. An ad is available if the script defines a response for it:
//
//   "IAds.ShowRewardedVideo": "watched", "skipped", "failed", "late" or "ask"
//   "IAds.ShowInterstitial": "closed" or "failed"
//   "IAds.ShowOfferWall": {"credits": 20} or "failed"
//   "IAds.LoadBanner": "loaded" or "failed"
//
// With "late", the reward is confirmed one second after the video is closed. With "ask", the tester chooses the result.
// "credits" is the number of gems that the player has earned.
class FakeMediation final : public FakeService<IAdMediation> {
  void SetConsent(bool consent) override { fakes->Call("IAds.SetConsent", Json::List({consent})); }
  void SetUserId(const std::string& userId) override {
    // Kept for NotifyServer, which names the player in its request. Until this is called, the ID
    // there is empty.
    playerId = userId;
    fakes->Call("IAds.SetUserId", Json::List({userId}));
  }
  void SetClientSideCallbacks(bool on) override { fakes->Call("IAds.SetClientSideCallbacks", Json::List({on})); }
  void Start(const std::string&, AdUnit unit) override { fakes->Call("IAds.Start", Json::List({NameOf(unit)})); }
  void ValidateIntegration() override { fakes->Call("IAds.ValidateIntegration"); }
  void SetPaused(bool isPaused) override { fakes->Call("IAds.SetPaused", Json::List({isPaused})); }

  using ResponseHandler = std::function<void(const std::string& response)>;
  // Reduces a response to one text, so that the handlers only compare strings. An error becomes
  // "failed" whatever its message, and a response that isn't a text, such as that of an unscripted
  // call, becomes "".
  void SendRequest(std::string_view method, Json arguments, ResponseHandler onResponse) {
    fakes->Call(method, std::move(arguments), [onResponse](JsonView response, const std::string& error) {
      if (!error.empty()) return onResponse("failed");
      onResponse(response.IsText() ? response.Text() : "");
    });
  }

  void LoadBanner(Banner size, bool atTop) override {
    // Needs an explicit "loaded", so without a script the banner fails to load. Interstitials work
    // the other way round and load unless the response is "failed".
    SendRequest("IAds.LoadBanner", Json::List({int(size), atTop}),
                [this](const std::string& response) { OnBannerLoad(response == "loaded"); });
  }
  void DisplayBanner() override { fakes->Call("IAds.DisplayBanner"); }
  void HideBanner() override { fakes->Call("IAds.HideBanner"); }

  void LoadInterstitial() override {
    SendRequest("IAds.LoadInterstitial", {},
                [this](const std::string& response) { OnInterstitialLoad(response != "failed"); });
  }
  // Looks only at whether the script has an entry. An ad scripted as "failed" therefore still
  // counts as ready, and fails when it's shown.
  bool IsInterstitialReady() const override { return fakes->HasResponse("IAds.ShowInterstitial"); }
  void ShowInterstitial() override {
    SendRequest("IAds.ShowInterstitial", {}, [this](const std::string& response) {
      // The result of showing comes before the closing. A failed ad was never open, so it isn't
      // reported as closed.
      OnInterstitialShow(response != "failed");
      if (response != "failed") OnInterstitialClosed();
    });
  }

  bool IsRewardedVideoAvailable() const override { return fakes->HasResponse("IAds.ShowRewardedVideo"); }
  void ShowRewardedVideo() override {
    SendRequest("IAds.ShowRewardedVideo", {}, [this](const std::string& response) {
      if (response == "failed") return OnRewardedVideoShowFailed();
      // Whatever is neither "failed" nor "ask" closes the video. "watched" passes (true, false),
      // "late" passes (false, true), and "skipped" passes (false, false), which gives no reward.
      if (response != "ask") return CloseVideo(response == "watched", response == "late");
      Owner()->GetOrAdd<Ads::AdTestingController>()->ShowAd(
          "Advertisement", [this](Ads::ShowResult result) { CloseVideo(result == Ads::ShowResult::Finished, false); });
    });
  }
  // The order of the notifications is the point here: "watched" gives the reward and then closes,
  // while "late" closes and gives the reward a second later.
  void CloseVideo(bool isWatched, bool isRewardLate) {
    if (isWatched) OnRewardedVideoRewarded();
    OnRewardedVideoClosed();
    if (isRewardLate) Engine::CallLater(this, 1, [this] { OnRewardedVideoRewarded(); });
  }

  bool IsOfferWallAvailable() const override { return fakes->HasResponse("IAds.ShowOfferWall"); }
  void ShowOfferWall(const std::string& placement) override {
    fakes->Call("IAds.ShowOfferWall", Json::List({placement}), [this](JsonView response, const std::string& error) {
      // Without an object there are no credits to read, so the wall is reported as closed without
      // having opened.
      if (!error.empty() || !response.IsObject()) return OnOfferWallClosed();
      OnOfferWallOpened();
      // The response is copied into `earned`, because the view may no longer be valid when the
      // server answers.
      NotifyServer(response["credits"].Int(), [this, earned = Json(response)] {
        OnOfferWallCredited(earned);
        OnOfferWallClosed();
      });
    });
  }
  // The real service also reports earnings directly to the game server, because the server can't trust the client.
  void NotifyServer(int gems, std::function<void()> onNotified) {
    Ref<Lib::Ui::UiManager> ui = Lib::Ui::UiManager::Current();
    // Without a session there is no server address, so the credits are given at once.
    if (!ui || !ui->Context.Session) return onNotified();
    const Net::Services& services = ui->Context.Session->Services;
    std::string address =
        fmt::format("{}/earned?player={}&gems={}", services.ServerController.Url, Engine::UrlEncode(playerId), gems);
    // The handler ignores the outcome of the request, so a refusal by the server doesn't keep the
    // wall from being credited and closed.
    serverRequest = services.Http.Start(WwwRequests::CreateServerGetRequest(address),
                                        [onNotified](const Engine::HttpCall&) { onNotified(); });
  }
  void GetOfferWallCredits() override {
    fakes->Call("IAds.GetOfferWallCredits", {}, [this](JsonView response, const std::string& error) {
      if (error.empty()) OnOfferWallCredited(response);
      else OnGetOfferWallCreditsFailed(error);
    });
  }

  std::string playerId;
  std::shared_ptr<const Engine::HttpCall> serverRequest;
};

}  // namespace

// Replaces only the third-party ad service with a fake. The game's own ad classes are the real ones.
void AddFakeAds(Engine::Object& services) {
  services.Add<FakeMediation>();
  Ref<Engine::Object> object = Engine::Object::New("Adverts", &services);
  object->Add<IronSourceBannerAds>()->AutoPreload = false;
  object->Add<IronSourceInterstitialAds>();
  object->Add<IronSourceRewardedVideoAds>();
  object->Add<IronSourceOfferWallAds>();
  Ref<IronSourceAdverts> network = object->Add<IronSourceAdverts>();
  Ref<PriorityAdsManager> manager = services.Add<PriorityAdsManager>();
  // The same network serves as the sole entry of the priority list and as the source of the offer
  // wall.
  manager->FirstPriority = {network};
  manager->AdvertsWithOfferWall = network;
}

}  // namespace App
