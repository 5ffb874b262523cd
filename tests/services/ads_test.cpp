/*
 * Checks which ad network an ads manager picks, and when results and mute calls reach the game.
 * The fixture gives the priority manager three networks whose sample videos write into the shared
 * notes, so the text from Notes() shows who displayed an ad and in what order. Notes() also
 * empties the list, which lets a test discard earlier entries. Tests change readiness or raise a
 * network's signals by hand, then run frames where the priority manager needs them to pass a
 * result on.
 */
#include "../engine/core/world_test.h"
#include "services/ads_manager.h"
#include "services/iron_source.h"

using namespace Kelvar::Adverts;

namespace {

class SampleVideo final : public Engine::Component, public IRewardedVideoAds {
public:
  bool ShowIfReady(const std::string& id) override {
    // The owner's name identifies the network, as in "first:a". A video that isn't ready leaves no
    // note.
    if (IsReady) WorldTest::Note(Owner()->Name + ":" + id);
    return IsReady;
  }
  bool IsLoaded() const override { return IsReady; }
  bool IsReady = true;
};

class SampleBanner final : public Engine::Component, public IBannerAds {
public:
  bool ShowIfReady(BannerPosition, BannerSize) override { return true; }
  void Hide(BannerPosition) override {}
  bool IsShown() const override { return true; }
  bool IsLoaded(BannerPosition, BannerSize size) const override { return size == BannerSize::Normal; }
};

// Records when the game is muted.
class MutingAdsManager final : public BaseAdsManager {
public:
  // Must be set before a video is requested, because FindVideo dereferences it.
  Ref<AAdverts> Network;
  bool IsBannerReady() const override { return false; }
  std::vector<Ref<AAdverts>> GetAdverts() const override { return {Network}; }

protected:
  Ref<IInterstitialAds> FindInterstitial() const override { return nullptr; }
  Ref<IPopupAds> FindPopup() const override { return nullptr; }
  Ref<IRewardedVideoAds> FindVideo() const override { return Network->RewardedVideo(); }
  Ref<IBannerAds> FindBanner(BannerPosition) override { return nullptr; }
  Ref<IOfferWallAds> OfferWall() const override { return nullptr; }
  std::vector<Ref<AAdverts>> Networks() const override { return {Network}; }
  void MuteSoundsAndMusic() override { WorldTest::Note("muted"); }
  void UnmuteSoundsAndMusic() override { WorldTest::Note("unmuted"); }
};

// Three networks, in order of priority.
struct AdsTest : WorldTest {
  AdsTest() {
    Engine::Object::New("Game")->Add<Kelvar::AGame>();
    ads = Engine::Object::New("Ads")->Add<PriorityAdsManager>();
    // The same index in videos and networks refers to components of one object, so a test can
    // switch off the video of a known network.
    for (const char* name : {"first", "middle", "last"}) {
      Ref<Engine::Object> network = Engine::Object::New(name);
      videos.push_back(network->Add<SampleVideo>());
      networks.push_back(network->Add<AAdverts>());
    }
    // With one network in each list, the tests cover the order between the lists, not the order
    // within one.
    ads->FirstPriority = {networks[0]};
    ads->MiddleRoundRobin = {networks[1]};
    ads->BackFill = {networks[2]};
    Frames(1);
  }
  Ref<PriorityAdsManager> ads;
  std::vector<Ref<AAdverts>> networks;
  std::vector<Ref<SampleVideo>> videos;
};

}  // namespace

TEST_F(AdsTest, FirstReadyNetworkShowsAd) {
  ads->HasRemoveAds = true;  // Rewarded videos are still available.
  EXPECT_TRUE(ads->ShowRewardedVideoIfReady("a"));
  videos[0]->IsReady = false;
  ads->ShowRewardedVideoIfReady("b");
  // Disabling the component is enough to skip the network, although its IsReady is still true.
  videos[1]->SetEnabled(false);
  ads->ShowRewardedVideoIfReady("c");
  videos[2]->IsReady = false;
  EXPECT_FALSE(ads->ShowRewardedVideoIfReady("d"));
  EXPECT_EQ(Notes(), "first:a middle:b last:c");
  EXPECT_FALSE(ads->IsOfferWallReady());
  ads->GetOfferWallCurrencyUpdate(
      [](const auto&, const std::string& error) { EXPECT_EQ(error, "OfferWall not available"); });

  networks[2]->Owner()->Add<SampleBanner>();
  // HasRemoveAds is still set, so the banner is refused even though a network now offers one. The
  // same request succeeds once the flag is cleared.
  EXPECT_FALSE(ads->ShowBannerIfReady(BannerPosition::Top, BannerSize::Large));
  ads->HasRemoveAds = false;
  EXPECT_TRUE(ads->ShowBannerIfReady(BannerPosition::Top, BannerSize::Large));
}

TEST_F(AdsTest, ResultWaitsUntilAdIsClosed) {
  ads->OnRewardedVideoResultSignal.Add(
      [](const std::string& id, bool completed) { Note(id + (completed ? "+" : "-")); });
  ads->OnRewardedVideoPlayingChangeSignal.Add([](bool playing) { Note(playing ? "playing" : "stopped"); });
  ads->ShowRewardedVideoIfReady("a");
  EXPECT_TRUE(ads->IsVideoPlaying());
  videos[0]->OnVideoWatchResultSignal("a", true);
  // Discards "first:a", so that the next check sees just the signals.
  Notes();
  Frames(2);
  EXPECT_EQ(Notes(), "playing");
  videos[0]->OnVideoClosedSignal();
  // Closing the ad doesn't deliver the result by itself. It arrives in a later frame, before the
  // change to "stopped".
  EXPECT_EQ(Notes(), "");
  Frames(2);
  EXPECT_EQ(Notes(), "a+ stopped");
}

TEST(OfferWall, TreatsInvalidNumbersAsZero) {
  auto update = IronSourceAds::IronSourceOfferWallAds::ProcessCurrencies(
                    Json::Parse(R"({"credits": "many", "totalCredits": "70"})"))
                    .front();
  EXPECT_EQ(update.Change, 0);
  EXPECT_EQ(update.Total, 70);
}

TEST_F(AdsTest, GameIsMutedDuringAds) {
  Ref<MutingAdsManager> quiet = Engine::Object::New("Quiet")->Add<MutingAdsManager>();
  quiet->Network = networks[0];
  Frames(1);
  quiet->ShowRewardedVideoIfReady("a");
  videos[0]->OnVideoWatchResultSignal("a", true);
  // The result signal alone unmutes the game: no close signal is raised, and no frame runs after
  // the ad is shown.
  EXPECT_EQ(Notes(), "first:a muted unmuted");
}
