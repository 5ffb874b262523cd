/*
 * Checks the player's profile and what is calculated from it with the game database. PlayerTest
 * extends the small world by a few entries, reads profile.json and then sets the unit definitions
 * of its cards. Its tests change the profile directly and look at the results through `user`,
 * which works on that same profile. The PlayerSections test needs no world and parses short texts,
 * in which the server's data deviates from the usual form.
 */
#include <gtest/gtest.h>

#include "data/battle_rules.h"
#include "data/custom_settings.h"
#include "data/globals.h"
#include "data/user.h"
#include "world.h"

using namespace App;
using namespace App::Usr;
using namespace App::Usr::Data;

namespace {

// A profile with one section of each type, as the server sends it.
const Json sections = Json::Parse(FileText("profile.json"));

// The order of the members matters: `user` is built from the profile and the database, so both
// must be declared before it. They are also destroyed after it.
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
    ReadRecord(profile, sections, {.ShouldRejectUnknown = true});
    // Has to follow the reading, which fills in the cards that get their definitions here.
    profile.Cards.SetUnitDefinitions(*data);
  }
};

}  // namespace

// Compares the written texts, so a member that gets lost or changes its form on the way fails the
// test.
TEST_F(PlayerTest, ProfileRoundTrips) { EXPECT_EQ(WriteRecord(profile).Write(), sections.Write()); }

TEST_F(PlayerTest, ConvertsTimesToDeviceClock) {
  // Reads the same sections again, now with an offset that is added to the times: 5000 + 1500 =
  // 6500 for the chest. The donation time isn't shifted, or it couldn't be as low as 2.
  ReadRecord(profile, sections, {.ClockOffset = 1500});
  EXPECT_EQ(profile.ChestSlots[0].AvailableFrom, 6500);
  EXPECT_EQ(profile.TimedEffects[0].LastsUntil, 1767323045000 + 1500);
  EXPECT_EQ(profile.DailyDonationTimestamp, 2);
}

TEST_F(PlayerTest, CalculatesValuesFromDatabase) {
  EXPECT_EQ(user.TeamPower(), 119);
  EXPECT_EQ(user.GetTeam(0)[3]->Attack(), 4);  // One Brutalo is unlocked by its stars, the other one is equipped.
  // An empty place in a team is a null pointer, so callers have to check for it. A team that
  // doesn't exist is an Error: there are three, numbered from 0.
  EXPECT_EQ(user.GetTeam(0)[0], nullptr);
  EXPECT_THROW(user.GetTeam(3), Error);
  EXPECT_TRUE(user.HasHeroReadyToLevelUp(true));
  // The costs of Retry are 1, 2 and 5, and this profile has reached the third. The chest below
  // comes from a list as well, while a type without a list gives no chest instead of an Error.
  EXPECT_EQ(data->Utils.GetDirectCumulativeCost(user, "Retry").Hard, 5);
  EXPECT_EQ(data->Utils.GetScaledChestId("gold", user), "gold2");
  EXPECT_EQ(data->Utils.GetScaledChestId("iron", user), "");
  EXPECT_FALSE(data->Utils.FulFillRequirements(data->Globals.ClanLockedLevelOrMission, user));
  EXPECT_EQ(user.MainArena(), "arena");
  // MainArena asks this function again at each call, so a changed flag takes effect without a new
  // User.
  user.HasFeature = [](std::string_view flag) { return flag == "trophy_arena"; };
  EXPECT_EQ(user.MainArena(), "trophyArena");

  auto rules = data->Utils.SelectBattleSettings("e1", "", "Pve", "", &user);
  // 3 is the first of the RarityPoints, which the settings of e1 in the fixture define. The two
  // calls below give no points, but they don't throw.
  EXPECT_EQ(rules.HunterCounter->GetScore(*data, "u1", "u1"), 3);
  EXPECT_EQ(rules.HunterCounter->GetScore(*data, "u7", "u1"), 0);
  EXPECT_EQ(rules.HunterCounter->GetScore(*data, "u1", ""), 0);

  Data::CardInfo& card = *profile.Cards.OwnedCards.Find("u1");
  // `card` refers to the card in the profile, so `user` sees the change. At its highest level it
  // can't be levelled up, and no other hero was ready.
  card.Level = card.MaxLevel();
  EXPECT_FALSE(user.HasHeroReadyToLevelUp(true));
}

TEST_F(PlayerTest, TracksMapProgress) {
  using enum Map::MissionState;
  profile.Progress.CompletedMissions = {};
  EXPECT_EQ(user.GetHighestMissionReached(), "");
  // The boss unlocks through l01_t01_pve01, which isn't completed yet.
  EXPECT_EQ(user.GetMapProgress(1, 2).Missions["boss"].State, Locked);
  profile.Progress.UpdateMapProgress(*data);
  EXPECT_EQ(user.GetMapProgress(1, 1).Missions["l01_t01_pve01"].State, Unlocked);  // Camps aren't marked as completed.
  // Inserting the mission is enough: GetMapProgress works out the states anew, without another
  // UpdateMapProgress.
  profile.Progress.CompletedMissions.insert("l01_t01_pve01");
  EXPECT_EQ(user.GetMapProgress(1, 1).Missions["l01_t01_pve01"].State, Finished);
  EXPECT_EQ(user.GetMapProgress().Missions["l02_t01_pve01"].State, Unlocked);
  // The second id isn't in the database. Such leftovers in a profile must be skipped without an
  // Error.
  profile.Progress.CompletedMissions.insert({"l02_t01_pve01", "no longer there"});
  // The later league counts, even though the boss has a higher region and order.
  EXPECT_EQ(user.GetHighestMissionReached(), "l02_t01_pve01");
}

TEST_F(PlayerTest, PaysAndLevelsUp) {
  std::string events;
  user.Events.OnCurrencyChanged.Add([&] { events += "paid "; });
  user.Events.OnLeveledUp.Add([&](int level) { events += std::to_string(level) + " "; });
  EXPECT_FALSE(user.CanPay({.Soft = 101}));
  EXPECT_TRUE(user.CanPay({.Soft = 100, .Hard = 7}));
  user.Pay({.Soft = 130});
  // CanPay shows that the profile holds exactly 100, so paying 130 stops at 0 instead of going
  // below.
  EXPECT_EQ(profile.SoftCurrency, 0);
  user.AddXp(100);
  // The XP suffice for two levels. The event comes once for each of them, with the level reached,
  // and the 73 that remain count towards the next.
  EXPECT_EQ(events, "paid 2 3 ");
  EXPECT_EQ(profile.CurrentXp, 73);
  // Removes the handlers, which refer to the local `events`. The payment after it reaches none of
  // them, so the text stays the same.
  user.Events.ReleaseAllEvents();
  user.Pay({.Soft = 1});
  EXPECT_EQ(events, "paid 2 3 ");
}

TEST_F(PlayerTest, OfferPricesIncrease) {
  EXPECT_EQ(Offers::GetPrice(100, 0, 1, 0), 100);
  // The price rises by the base price with each purchase, so the third one costs 3 * 100. Buying
  // three at once from the start adds up the steps: 100 + 200 + 300 = 600.
  EXPECT_EQ(Offers::GetPrice(100, 2, 1, 0), 300);
  EXPECT_EQ(Offers::GetPrice(100, 0, 3, 0), 600);
  // The last argument is an amount that is taken off the base price before multiplying: (100 - 20)
  // * 2 = 160. A percentage would give the same here, but not in the next line, where 10 - 20 =
  // -10.
  EXPECT_EQ(Offers::GetPrice(100, 1, 1, 20), 160);
  EXPECT_EQ(Offers::GetPrice(10, 0, 1, 20), -10);
}

TEST(PlayerSections, AcceptServerVariations) {
  auto events = ReadRecord<PlayerEvents>(Json::Parse(R"({"activeEvents":[
      {"id":"a","status":"ongoing","points":0,"rewardTierClaimed":0,"stamina":0,"lastStaminaTick":0},
      {"id":"b","status":"READY","points":0,"rewardTierClaimed":0,"stamina":0,"lastStaminaTick":0,"phases":[{"unlocksAt":1,"pointsLimit":300},{"unlocksAt":1,"pointsLimit":100}]}],
      "assignedBoosters":[{"boosterType":"trophies","boosterCoef":1,"endTime":9},{"boosterType":"TROPHIES","boosterCoef":2,"endTime":5},{"boosterType":"new","boosterCoef":2}]})"));
  // Event b is the one that remains, as a has no phases. Both of its phases unlock at 1, so the
  // lower limit comes first: 100 before 300.
  ASSERT_EQ(events.LiveOpsEvents.size(), 1u);
  EXPECT_EQ(events.LiveOpsEvents[0].Phases[0].PointLimit, 100);
  ASSERT_EQ(events.LiveOpsBoosters.size(), 2u);
  EXPECT_EQ(events.LiveOpsBoosters[0].BoosterCoef, 2);

  auto cards = ReadRecord<CardTeams>(Json::Parse(R"({"teamIndex":1,"all":[],"teams":[]})"));
  // The list of teams is filled up to three. A card that is listed twice, as below, is an error
  // instead of replacing the first one.
  EXPECT_EQ(cards.Teams.size(), 3u);
  EXPECT_THROW(
      ReadRecord<CardTeams>(Json::Parse(
          R"({"teamIndex":1,"all":[{"typeId":"a","count":1,"level":1,"perks":[]},{"typeId":"a","count":1,"level":1,"perks":[]}],"teams":[]})")),
      JsonError);

  const char* stranger =
      R"({"id":"7","nick":"","level":3,"trophies":{},"leagueIndexes":{},"visual":{"bodyTypeId":""},"team":[]})";
  auto info = ReadRecord<UserInfo>(Json::Parse(stranger));
  EXPECT_EQ(info.Name, "7");
  EXPECT_EQ(info.Customization.BodyId, "SummonerMale");

  // Null is read as a reward without content. An object, however, must have its SummonerGear, even
  // if the list is empty.
  EXPECT_FALSE(ReadRecord<Db::Reward>(Json()).HasReward());
  EXPECT_TRUE(ReadRecord<Db::Reward>(Json::Parse(R"({"SC":10,"HC":0,"SummonerGear":[]})")).HasReward());
  EXPECT_THROW(ReadRecord<Db::Reward>(Json::Parse(R"({"SC":10,"HC":0})")), JsonError);
}
