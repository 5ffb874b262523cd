#include <gtest/gtest.h>

#include "data/user.h"
#include "world.h"

using namespace App;
using namespace App::Usr;
using namespace App::Usr::Data;

namespace {

// One section of each kind, as the server sends it.
const char* const sections = R"({
  "progress":{"mapLeague":2,"mapRegion":1,"leaguesFinished":1,"records":[{"missionId":"l02_t01_pve01"}],"minionsKilled":5,"pveMissionsWon":2,"pvpMissionsWon":1},
  "property":{"soft":100,"hard":7,"doublableReward":null,"unlockedSummonerGear":["hat1"],
    "chestSlots":[{"slotId":1,"chestId":"gold","status":1,"startTime":1000,"readyTime":5000,"receivedTime":900,"fromLeague":0,"adWatchesAvailable":2}],
    "promoCodes":[],"consumedAds":0,"adWatchesAvailable":3},
  "units":{"teamIndex":0,"all":[{"typeId":"u1","count":2,"level":1,"perks":["Brutalo"]}],"teams":[[{"Slot":3,"Id":"u1"}],[],[]]},
  "visual":{"bodyTypeId":"SummonerFemale","spriteOptions":{"hair":"hair2"},"profilePhotoUrl":""},
  "info":{"nick":"Ada","id":"42","level":1,"xp":3,"isVip":true,"subsAutorenew":false,"subscriptionToken":"",
    "timedEffects":[{"effectType":"Retry","lastsUntil":"2026-01-02T03:04:05.000Z","startedAt":"2026-01-01T00:00:00.000Z","counter":7}],"timedLocks":[]},
  "questprogress":{"progress":[{"questId":"q1","progress":[1,2]}],"claimed":["q2"],"regeneration":{"Daily":10,"Weekly":20}},
  "analyticsdata":{"lastSessionStartTimestamp":1,"sessionNumber":2,"totalTimeInGameInPreviousSessions":3,"pvpMatchesPlayed":4,"pveMatchesPlayed":5,"paymentCount":6},
  "inbox":{"lastId":0,"messages":{}},
  "offers":{"cardOffers":[{"prototypeId":"u1","baseSC":100,"baseHC":0,"baseSCDiscount":0,"baseHCDiscount":0,"count":5}],"cardOfferPurchases":[1],
    "cardOfferRefreshTimestamp":1,"nextCardOfferRefreshTimestamp":2},
  "liveopsevents":{"activeEvents":[{"id":"e1","status":"ONGOING","startTime":1,"endTime":2,"graceEndTime":3,"points":4,"rewardTierClaimed":0,"stamina":5,"lastStaminaTick":6,
    "phases":[{"unlocksAt":1,"pointsLimit":100},{"unlocksAt":2,"pointsLimit":300}]}],
    "assignedBoosters":[{"boosterType":"TROPHIES","boosterCoef":1.5,"startTime":1,"endTime":2}]},
  "tutorialparts":{"tutorialParts":{"shop":true}},
  "matchProfile":{"trophies":{"arena":30},"leagueIndexes":{"arena":1},"highestLeagueIndexes":{"arena":2},"clanKey":"","nextRequestDonateTimestamp":1,"dailyDonateTimestamp":2,"donatesDone":{"Common":1}}
})";

struct PlayerTest : testing::Test {
  std::unique_ptr<const Db::Data> data = MakeWorld(R"({
    "Missions":{"boss":{"League":1,"Region":2,"Order":2,"UnlocksThrough":"l01_t01_pve01"}},
    "CumulativeCosts":{"Retry":[{"DirectHC":1},{"DirectHC":2},{"DirectHC":5}]},
    "ChestProgression":{"gold":["gold1","gold2"]},
    "LiveOpsEvents":{"e1":{"RewardTiers":[{"HunterId":"u7"},{"HunterId":"u1,u2"}]}},
    "CustomSettings":{"e1":{"HunterCounter":{"Enabled":true,"RarityPoints":[3,4]}}}})");
  UserProfile profile;
  User user{profile, *data};

  void SetUp() override {
    ReadRecord(profile, Json::Parse(sections), {.RefuseUnknown = true});
    profile.Cards.SetUnitDefinitions(*data);
  }
};

}  // namespace

TEST_F(PlayerTest, SectionsGoOutAsTheyCameIn) {
  EXPECT_EQ(WriteRecord(profile).Write(), Json::Parse(sections).Write());
}

TEST_F(PlayerTest, TimesMoveToTheClockOfThisDevice) {
  ReadRecord(profile, Json::Parse(sections), {.ClockOffset = 1500});
  EXPECT_EQ(profile.ChestSlots[0].AvailableFrom, 6500);
  EXPECT_EQ(profile.TimedEffects[0].LastsUntil, 1767323045000 + 1500);
  EXPECT_EQ(profile.DailyDonationTimestamp, 2);
}

TEST_F(PlayerTest, KnowsWhatFollowsFromTheGameDatabase) {
  EXPECT_EQ(user.TeamPower(), 119);
  EXPECT_EQ(user.GetTeam(0)[3]->Attack(), 4);  // One Brutalo by the star, one equipped.
  EXPECT_EQ(user.GetTeam(0)[0], nullptr);
  EXPECT_THROW(user.GetTeam(3), Error);
  EXPECT_TRUE(user.HasHeroReadyToLevelUp(true));
  EXPECT_EQ(data->Utils.GetDirectCumulativeCost(user, "Retry").Hard, 5);
  EXPECT_EQ(data->Utils.GetScaledChestId("gold", user), "gold2");
  EXPECT_EQ(data->Utils.GetScaledChestId("iron", user), "");
  EXPECT_FALSE(data->Utils.FulFillRequirements(data->Globals.ClanLockedLevelOrMission, user));
  EXPECT_EQ(user.MainArena(), "arena");
  user.HasFeature = [](std::string_view flag) { return flag == "trophy_arena"; };
  EXPECT_EQ(user.MainArena(), "trophyArena");

  auto rules = data->Utils.SelectBattleSettings("e1", "", "Pve", "", &user);
  EXPECT_EQ(rules.HunterCounter->GetScore(*data, "u1", "u1"), 3);
  EXPECT_EQ(rules.HunterCounter->GetScore(*data, "u7", "u1"), 0);
  EXPECT_EQ(rules.HunterCounter->GetScore(*data, "u1", ""), 0);
}

TEST_F(PlayerTest, WalksTheMap) {
  using enum Map::MissionState;
  profile.Progress.CompletedMissions = {};
  EXPECT_EQ(user.GetHighestMissionReached(), "");
  EXPECT_EQ(user.GetMapProgress(1, 2).Missions["boss"].State, Locked);
  profile.Progress.UpdateMapProgress(*data);
  EXPECT_EQ(user.GetMapProgress(1, 1).Missions["l01_t01_pve01"].State, Finished);
  EXPECT_EQ(user.GetMapProgress().Missions["l02_t01_pve01"].State, Unlocked);
  profile.Progress.CompletedMissions.insert({"l02_t01_pve01", "no longer there"});
  EXPECT_EQ(user.GetHighestMissionReached(), "l02_t01_pve01");  // Though the boss is further on in its own league.
}

TEST_F(PlayerTest, PaysAndGrows) {
  std::string heard;
  user.Events.OnCurrencyChanged.Add([&] { heard += "paid "; });
  user.Events.OnLeveledUp.Add([&](int level) { heard += std::to_string(level) + " "; });
  EXPECT_FALSE(user.CanPay({.Soft = 101}));
  EXPECT_TRUE(user.CanPay({.Soft = 100, .Hard = 7}));
  user.Pay({.Soft = 130});
  EXPECT_EQ(profile.SoftCurrency, 0);
  user.AddXp(100);
  EXPECT_EQ(heard, "paid 2 3 ");
  EXPECT_EQ(profile.CurrentXp, 73);
  user.Events.ReleaseAllEvents();
  user.Pay({.Soft = 1});
  EXPECT_EQ(heard, "paid 2 3 ");
}

TEST_F(PlayerTest, OffersGrowDearer) {
  EXPECT_EQ(Offers::GetPrice(100, 0, 1, 0), 100);
  EXPECT_EQ(Offers::GetPrice(100, 2, 1, 0), 300);
  EXPECT_EQ(Offers::GetPrice(100, 0, 3, 0), 600);
  EXPECT_EQ(Offers::GetPrice(100, 1, 1, 20), 160);
  EXPECT_EQ(Offers::GetPrice(10, 0, 1, 20), -10);
}

TEST(PlayerSections, TakeWhatTheServerMaySend) {
  auto events = ReadRecord<PlayerEvents>(Json::Parse(R"({"activeEvents":[
      {"id":"a","status":"ongoing","points":0,"rewardTierClaimed":0,"stamina":0,"lastStaminaTick":0},
      {"id":"b","status":"READY","points":0,"rewardTierClaimed":0,"stamina":0,"lastStaminaTick":0,"phases":[{"unlocksAt":1,"pointsLimit":300},{"unlocksAt":1,"pointsLimit":100}]}],
      "assignedBoosters":[{"boosterType":"trophies","boosterCoef":1,"endTime":9},{"boosterType":"TROPHIES","boosterCoef":2,"endTime":5},{"boosterType":"new","boosterCoef":2}]})"));
  ASSERT_EQ(events.LiveOpsEvents.size(), 1u);
  EXPECT_EQ(events.LiveOpsEvents[0].Phases[0].PointLimit, 100);
  ASSERT_EQ(events.LiveOpsBoosters.size(), 2u);
  EXPECT_EQ(events.LiveOpsBoosters[0].BoosterCoef, 2);

  auto cards = ReadRecord<CardTeams>(Json::Parse(R"({"teamIndex":1,"all":[],"teams":[]})"));
  EXPECT_EQ(cards.Teams.size(), 3u);
  EXPECT_THROW(ReadRecord<CardTeams>(Json::Parse(R"({"teamIndex":1,"all":[{"typeId":"a","count":1,"level":1,"perks":[]},{"typeId":"a","count":1,"level":1,"perks":[]}],"teams":[]})")), JsonError);

  const char* stranger = R"({"id":"7","nick":"","level":3,"trophies":{},"leagueIndexes":{},"visual":{"bodyTypeId":""},"team":[]})";
  auto info = ReadRecord<UserInfo>(Json::Parse(stranger));
  EXPECT_EQ(info.Name, "7");
  EXPECT_EQ(info.Customization.BodyId, "SummonerMale");

  EXPECT_FALSE(ReadRecord<Db::Reward>(Json()).HasReward());
  EXPECT_TRUE(ReadRecord<Db::Reward>(Json::Parse(R"({"SC":10,"HC":0,"SummonerGear":[]})")).HasReward());
  EXPECT_THROW(ReadRecord<Db::Reward>(Json::Parse(R"({"SC":10,"HC":0})")), JsonError);
}
