/*
 * Checks the game's ad rules, analytics events and session recording against scripted fake
 * services. The fixture connects a user, an ad controller and the fakes. Tests then switch feature
 * flags, move the clock or run frames. Callbacks appear in Notes() and calls to services in
 * TakeLog(). Both empty what they return, so a test calls them before a step to discard older
 * entries and after it to see that step's effect.
 */
#include <set>

#include "../battle/scenario/play.h"
#include "../ui_common/ui_common_test.h"
#include "battle/sim/battle_models.h"
#include "data/user.h"
#include "engine/system/clock.h"
#include "framework/service_locator.h"
#include "services/ad_controller.h"
#include "services/analytics_manager.h"
#include "services/diagnostics.h"
#include "services/fake_services.h"
#include "ui/kv_ui_config.h"

using namespace App;

namespace {

// A player, and fakes of all services.
struct ThirdPartyTest : UiCommonTest {
  ThirdPartyTest() {
    // Settings left by an earlier test, such as the battle count, would change the results.
    settings.DeleteAll();
    ui->Context.User = &user;
    ui->Context.AdController = &ads;
    // The set is read at each query, so a test can change a flag in the middle and see the effect
    // at once.
    user.HasFeature = [this](std::string_view flag) { return flags.contains(flag); };
    Engine::Object::New("Game")->Add<Kelvar::AGame>();
    // Successive videos take these answers in order, so the order of the show() calls in the video
    // test matters.
    fakes = FakeServices::Start(Json::Parse(
        R"({"IAds.ShowInterstitial": {"answer": 1}, "IAds.ShowRewardedVideo": [{"answer": "watched"}, {"answer": "skipped"}, "failed", "late", {"silent": true}]})"));
    fakes->Log = [this](const std::string& line) { log += line + "\n"; };
    ads.Init("p1");
  }
  ~ThirdPartyTest() override {
    // The callback is shared by the whole program and outlives this fixture, so it is replaced by
    // one that uses none of its members.
    Ads::RewardedVideoStatus = [] { return Ads::Status::NotAvailable; };
  }
  std::string TakeLog() { return std::exchange(log, {}); }

  Db::Data database;
  Usr::Data::UserProfile profile;
  // Refers to profile and database, so both must be declared before it.
  Usr::User user{profile, database};
  // std::less<> allows a lookup by string_view without building a string.
  std::set<std::string, std::less<>> flags;
  AdController ads;
  Ref<FakeServices> fakes;
  std::string log;
};

// Indexed by the numeric value of ShowResult, so the order must match the enum.
const char* const Results[] = {"failed", "skipped", "finished"};
void NoteResult(Ads::ShowResult result) { WorldTest::Note(Results[int(result)]); }

}  // namespace

TEST_F(ThirdPartyTest, VideoReportsItsResultOnce) {
  auto show = [&] { return ads.Show(Ads::Format::REWARDED_VIDEO, Ads::AdPlaces::RV_PveChest, NoteResult); };
  EXPECT_TRUE(show());
  EXPECT_EQ(Notes(), "");
  EXPECT_FALSE(show());  // Only one ad can be shown at a time.
  // The refused call reports failure immediately through its own callback. The first video goes on
  // and reports its result frames later.
  EXPECT_EQ(Notes(), "failed");
  Frames(2);
  EXPECT_EQ(Notes(), "finished");
  EXPECT_NE(TakeLog().find(R"(["ad_watched",{"format":"REWARDED_VIDEO","place":"RV_PveChest"}])"), std::string::npos);
  show();
  Frames(2);
  EXPECT_EQ(Notes(), "skipped");
  EXPECT_NE(TakeLog().find("ad_skipped"), std::string::npos);
  show();  // The network reports only that the video couldn't be shown.
  Frames(2);
  EXPECT_EQ(Notes(), "skipped");
  show();
  Frames(2);
  EXPECT_EQ(Notes(), "skipped");
  for (int i = 0; i < 4; i++) Frames(1, 1);  // The late reward is ignored.
  EXPECT_EQ(Notes(), "");
  show();  // The network never reports a result.
  // After about two minutes without an answer, the controller gives up and reports a failure.
  for (int i = 0; i < 125; i++) Frames(1, 1);
  EXPECT_EQ(Notes(), "failed");
  EXPECT_TRUE(show());  // This doesn't block the next ad.
}

TEST_F(ThirdPartyTest, InterstitialsAppearOnlyOccasionally) {
  // With the flag set, a count of 5 allows an interstitial and 6 doesn't. Without the flag, 5
  // isn't enough either.
  settings.Save("BattlesPlayedCount", 5);
  EXPECT_FALSE(AdHelper::CanShowInterstitial());
  flags.insert("interstitial_ads");
  EXPECT_TRUE(AdHelper::CanShowInterstitial());
  settings.Save("BattlesPlayedCount", 6);
  EXPECT_FALSE(AdHelper::CanShowInterstitial());

  Engine::Clock::UseManualTime(1'700'000'000'000);
  auto show = [&] { return AdHelper::ShowInterstitial(Ads::AdPlaces::INT_LastChestClick, [] { Note("closed"); }); };
  // Nothing has requested an interstitial yet. The battle count is still 6 when show() succeeds
  // below, so that call depends on the stored request, not on the count.
  EXPECT_FALSE(show());
  data.PushData("ShowInterstitial", true);
  EXPECT_TRUE(show());
  Frames(2);
  EXPECT_EQ(Notes(), "closed");
  data.PushData("ShowInterstitial", true);
  Engine::Clock::Advance(60);
  EXPECT_FALSE(show());  // Too soon after the last interstitial. The request for another one is kept.
  EXPECT_TRUE(data.GetData<bool>("ShowInterstitial"));
  // The 60 seconds so far were too few, and one more is enough. The manual clock makes this limit
  // exact.
  Engine::Clock::Advance(1);
  EXPECT_TRUE(show());
  // The clock is shared, so later tests would otherwise stay at the manual time.
  Engine::Clock::UseSystemTime();
}

TEST_F(ThirdPartyTest, ServerCanLimitAnalyticsToEssentials) {
  AnalyticsManager& manager = AnalyticsManager::Instance();
  TakeLog();
  manager.TrackTutorialPartFinished("one", false);
  // The first finished part also reports "new_user", and the second part doesn't. The flag for the
  // last part is sent as 0, not as false.
  EXPECT_EQ(TakeLog(),
            "{\"call\":\"IAnalytics.LogEvent\",\"with\":[\"new_user\",{}]}\n"
            "{\"call\":\"IAnalytics.LogEvent\",\"with\":[\"tutorial_step\",{\"part\":\"one\",\"final\":0}]}\n");
  manager.TrackTutorialPartFinished("two", true);
  EXPECT_EQ(TakeLog().find("new_user"), std::string::npos);

  manager.TrackMenuPerformance({});
  EXPECT_EQ(TakeLog(), "");
  flags.insert("analytics_essentials_only");
  // With the flag set, opening the shop is still reported, but a click on an item isn't. Clearing
  // the flag restores the click event without a restart.
  manager.Track(AnalyticsEvent::shop_opened);
  EXPECT_NE(TakeLog(), "");
  manager.TrackShopItemClicked("id", "", 0, 10, false, "shop");
  EXPECT_EQ(TakeLog(), "");
  flags.clear();
  manager.TrackShopItemClicked("id", "", 0, 10, false, "shop");
  EXPECT_NE(TakeLog().find(R"("price":"10","price_type":"gems")"), std::string::npos);
}

TEST_F(ThirdPartyTest, CardEventsDescribeTheCard) {
  // At level 2, the second entry of CommonEvo gives the card two stars. It therefore has the perks
  // for 0 and 2 stars, and "Tough", which needs 3, is left out.
  auto world = MakeScenario(R"({"changes": {
    "UnitStatsProgression": {"CommonEvo": [1, 2, 3]}, "Perks": {"Quick": {}, "Strong": {}, "Tough": {}},
    "MinionPerks": {"T": [{"Perk": "Quick", "Star": 0}, {"Perk": "Strong", "Star": 2}, {"Perk": "Tough", "Star": 3}]}}})")
                   .MakeWorld();
  Usr::Data::CardInfo card;
  card.Id = "T";
  card.Level = 2;
  card.SetUnitDefinition(*world);
  // AddUnitData adds to this object, so fields set by the caller stay in the event.
  Json data = Json::Object({{"source", "battle"}});
  AnalyticsManager::AddUnitData(data, card);
  TakeLog();
  AnalyticsManager::Instance().Track(AnalyticsEvent::level_start_unit, data);
  EXPECT_NE(TakeLog().find(
                R"(["level_start_unit",{"source":"battle","unit_id":"T","unit_stars":2,"unit_level":2,)"
                R"("unit_type":"Fighter","unit_rarity":"Common","unit_perks":"Quick,Strong","unit_energy_cost":3}])"),
            std::string::npos);
}

TEST_F(ThirdPartyTest, BattleIsReportedOnce) {
  // A deck with cards of all rarities.
  Json cards = Json::List(), units = Json::Object(), levels = Json::Object(), timings = Json::Object();
  int number = 0;
  for (const char* rarity : {"Common", "Common", "Rare", "Epic", "Epic", "Legendary", "Rare", "Common"}) {
    Json unit = Json::Parse(
        R"({"Name": "T", "Type": "Fighter", "Faction": "Horde", "Size": "Normal", "Damage": 1, "Health": 1, "AttackSpeed": 1.3,
                                "MovementSpeed": 2, "Range": 1, "EnergyCost": 3, "Cooldown": 5, "PowerScore": 6})");
    std::string id = "T" + std::to_string(number++);
    unit.Set("Id", id);
    unit.Set("Rarity", rarity);
    units.Set(id, unit);
    timings.Set(id, 0.3);
    cards.Add(Json::Object({{"id", id}}));
    // Every table has a single value, so the cards have just one level. The keys join rarity and
    // stat, as in "CommonHP".
    for (auto [what, value] : {std::pair("Damage", 25), {"HP", 100}, {"SC", 0}, {"Copies", 0}, {"Evo", 1}, {"Xp", 0}})
      levels.Set(std::string(rarity) + what, Json::List({value}));
  }
  Json changes = Json::Object({{"Minions", units},
                               {"UnitStatsProgression", levels},
                               {"TimingDb", Json::Object({{"AttackTimings", timings}, {"AttackDurations", timings}})}});
  Json scenario = Json::Object({{"changes", changes}, {"left", Json::Object({{"cards", cards}})}});

  profile.Cards.Teams.resize(1);
  ScenarioBattle battle(MakeScenario(scenario.Write()));
  AnalyticsManager& manager = AnalyticsManager::Instance();
  battle.Start();
  manager.TrackLevelStart({}, *battle.Logic);
  std::string start = TakeLog();
  EXPECT_NE(start.find(R"("level_player_units":"T0,T1,T2,T3,T4,T5,T6,T7")"), std::string::npos) << start;
  // Counting Common as 1 up to Legendary as 4, the deck has three 1s, two 2s, two 3s and one 4: 17
  // / 8 = 2.125.
  EXPECT_NE(start.find(R"("level_player_units_avg_rarity":2.125)"), std::string::npos);
  EXPECT_NE(start.find(R"("level_enemy_units_avg_rarity":1)"), std::string::npos);

  battle.Logic->Events.OnVictory(battle.Logic->Recording);
  battle.Logic->Events.OnQuit(battle.Logic->Recording);
  // A victory is held back until TrackLevelEnd, and quitting afterwards neither reports the battle
  // nor replaces the result.
  EXPECT_EQ(TakeLog(), "");
  manager.TrackLevelEnd();  // The game calls this when the server has responded.
  EXPECT_NE(TakeLog().find(R"("level_result":"passed")"), std::string::npos);

  manager.TrackLevelStart({}, *battle.Logic);
  TakeLog();
  battle.Logic->Events.OnQuit(battle.Logic->Recording);  // Reported immediately, without waiting for the server.
  EXPECT_NE(TakeLog().find(R"("level_result":"not finished")"), std::string::npos);
}

TEST_F(ThirdPartyTest, ReportsAverageZoomOfLongBattles) {
  Ref<Engine::Object> cameraObject = Engine::Object::New("Eye");
  // Nothing here passes the camera to the collector, so it has to be found by its tag.
  cameraObject->Tag = "MainCamera";
  Ref<Engine::Camera> camera = cameraObject->Add<Engine::Camera>();
  Engine::Object::New("Battle")->Add<ZoomDataCollector>();
  camera->Size = 4;
  using Lib::Ui::Evt::Event, Lib::Ui::Evt::Types;
  Event{Types::BattleIntroFinished}.Send();
  for (int i = 0; i < 3; i++) {
    Frames(1, 1.01);
    camera->Size = 8;
  }
  TakeLog();
  Event{Types::BattleFinished}.Send();
  // Doubling the camera size doubles the zoom value from 1 to 2. Equal numbers of both give a mean
  // of 1.5, with every value 0.5 away from it.
  EXPECT_NE(TakeLog().find(R"(["zoom_data",{"mean":1.5,"standard_deviation":0.5}])"), std::string::npos);
}

TEST_F(ThirdPartyTest, SessionRecordingDependsOnChance) {
  auto recording = [&](float chance) {
    // Removes the decision stored by an earlier call, so that the new chance counts.
    data.PopData<bool>("SmartlookTrackEnabled");
    auto manager = Engine::Object::New("Recording")->Add<SmartlookManager>();
    manager->SmartlookEnabled = true;
    manager->SmartlookChanceToRecordUser = chance;
    TakeLog();
    // The fields are set before these frames, because the manager starts the recording during
    // them.
    Frames(2);
    return TakeLog().find("StartRecording") != std::string::npos;
  };
  // Chances of 0 and 1 leave nothing to luck, so the test is repeatable.
  EXPECT_FALSE(recording(0));
  EXPECT_TRUE(recording(1));
}
