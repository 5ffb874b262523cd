/*
 * Checks that scripted fakes can replace the real services, and that ads and analytics components
 * work on top of them. A script maps "Interface.Method" to an answer, which reaches the callback
 * in a later frame, while the call itself is written to a log. Tests therefore make a call, run
 * frames, and then compare the notes or the log.
 */
#include "services/fake_services.h"

#include "../engine/core/world_test.h"
#include "framework/service_locator.h"
#include "services/ads.h"
#include "services/multi_analytics.h"
#include "services/register.h"
#include "services/services.h"

TEST_F(WorldTest, FakeServicesRespondFromScriptInLaterFrame) {
  using Kelvar::AGame;
  Engine::Object::New("Game")->Add<AGame>();
  // A list gives successive calls their own answers, so the second GetAppLink gets the delayed
  // one. "after" is a delay in seconds. With "silent" or "error", the callbacks in this test are
  // never called.
  Ref<App::FakeServices> fakes = App::FakeServices::Start(Json::Parse(R"({
    "ISocialNetwork.GetAppLink": ["vyx://openshop", {"answer": "vyx://openclan", "after": 0.2}],
    "ISocialNetwork.RefreshAccessToken": {"answer": {"userId": "7", "token": "secret"}},
    "ISocialNetwork.FetchDeferredAppLink": {"silent": true},
    "ISocialNetwork.Init": {"error": "no network"}})"));
  std::string log;
  fakes->Log = [&](const std::string& line) { log += line + "\n"; };
  Ref<App::ISocialNetwork> network = AGame::Service<App::ISocialNetwork>();
  auto note = [](const std::string& link) { Note(link); };

  network->GetAppLink(note);
  // The callback must not run inside the call itself, so nothing is noted before the next frame.
  EXPECT_EQ(Notes(), "");
  Frames(1);
  EXPECT_EQ(Notes(), "vyx://openshop");
  network->GetAppLink(note);
  network->FetchDeferredAppLink(note);
  Frames(1);
  EXPECT_EQ(Notes(), "");
  Frames(2);
  EXPECT_EQ(Notes(), "vyx://openclan");

  network->Init([] { Note("initialized"); });
  network->RefreshAccessToken([](const std::string& user, const std::string&) { Note("user" + user); });
  Frames(1);
  EXPECT_EQ(Notes(), "user7");
  // The answer to RefreshAccessToken is enough to log the player in, although Init has failed.
  EXPECT_TRUE(network->IsLoggedIn());
  EXPECT_FALSE(network->IsInitialized());

  // The earlier calls were logged too, and the comparison below expects exactly one line.
  log.clear();
  AGame::Service<App::IAttribution>()->SetCurrencyCode("EUR");
  EXPECT_EQ(log, "{\"call\":\"IAttribution.SetCurrencyCode\",\"with\":[\"EUR\"]}\n");
}

TEST_F(WorldTest, AdNetworksCanBeDefinedInScene) {
  App::RegisterServices(world);
  Engine::Object::New("Game")->Add<Kelvar::AGame>();
  std::string log;
  App::FakeServices::Start(Json::Parse(R"({"IAds.ShowRewardedVideo": "watched"})"))->Log =
      [&](const std::string& line) { log += line; };
  // The manager refers to its network by the key of the child object, "Network". The two delays
  // differ so that the test can tell them apart: the banner loads right away, the video later.
  world.Assets.AddText("Prefabs/Ads.json", R"({
    "PriorityAdsManager": {"FirstPriority": ["Network"], "AdvertsWithOfferWall": "Network"},
    "MultiAnalyticsManager": {"Implementations": ["Network"]},
    "children": {"Network": {
      "IronSourceAdverts": {"AndroidAppID": "key", "InitializeOnStart": true},
      "IronSourceBannerAds": {"AutoPreloadDelay": 0, "PreloadSize": "Large", "PreloadPosition": "Top"},
      "IronSourceRewardedVideoAds": {"InitDelay": 0.5}}}})");
  Engine::Instantiate(world.Templates.Load("Prefabs/Ads"));
  EXPECT_EQ(world.Templates.Problems, std::vector<std::string>());
  Frames(3);
  EXPECT_NE(log.find(R"({"call":"IAds.LoadBanner","with":[1,true]})"), log.npos) << log;
  Ref<App::IAds> ads = Kelvar::AGame::Service<App::IAds>();
  // The video's InitDelay of 0.5 seconds hasn't passed after three frames, but it has after five
  // more.
  EXPECT_FALSE(ads->IsRewardedVideoReady());
  Frames(5);
  EXPECT_TRUE(ads->IsRewardedVideoReady());
}

TEST_F(WorldTest, EventsReachAllAnalyticsServices) {
  struct TestAnalytics final : App::IAnalytics, Tracked {
    void SessionStart(const std::string&) override {}
    void LogEvent(const std::string& name, const Json&) override { Note(name); }
    void SetUserProperty(const std::string&, const std::string&) override {}
    void SetCurrentScreen(const std::string& screen, const std::string&) override { Note(screen); }
  } services[2];
  Engine::Object::New("Game")->Add<Kelvar::AGame>();
  auto all = Engine::Object::New("Analytics")->Add<App::MultiAnalyticsManager>();
  // The services live in the local array, so these references don't own them.
  for (TestAnalytics& analytics : services) all->Implementations.push_back(Ref<TestAnalytics>(&analytics));
  Ref<App::IAnalytics> service = Kelvar::AGame::Service<App::IAnalytics>();
  service->LogEvent("shop_opened", {});
  // The second call repeats the current screen and must not be forwarded. One event and one screen
  // for two services make four notes.
  for (int i = 0; i < 2; i++) service->SetCurrentScreen("Shop", "Tab");
  EXPECT_EQ(Notes(), "shop_opened shop_opened Shop Shop");
}
