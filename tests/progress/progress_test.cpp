/*
 * Checks the rules that turn completed missions, claimed quests and server events into what the
 * map, arena and event screens show. Most tests call these helpers directly and open no window:
 * they edit the profile or database and compare the answers before and after. The map helpers get
 * their data through the user in the UI context, which the fixture sets up with the missions from
 * AddMissions. Changes build up within a test, so later expectations depend on earlier wins and
 * saved settings.
 */
#include "../ui_common/ui_common_test.h"
#include "data/user.h"
#include "engine/system/clock.h"
#include "missions.h"
#include "progress/arena_utils.h"
#include "progress/event_model.h"
#include "progress/event_window_opener.h"
#include "progress/world_map_utils.h"
#include "ui/kv_ui_config.h"

using namespace App;
using namespace App::Map;
using namespace App::Map::WorldMapUtils;

namespace {

struct ProgressTest : UiCommonTest {
  ProgressTest() {
    // The map remembers the selected and the last finished mission in the settings. Values left by
    // an earlier test would change where the flag stands.
    settings.DeleteAll();
    ui->Context.User = &user;
    AddMissions(database);
    // Both lists start with league 1 at index 0. The first league has two quests and no name of
    // its own, and the second has a name.
    database.MapProgress = {{{.TileQuestId = "q1"}, {.TileQuestId = "q2"}}, {{}}};
    database.MapLeagueRewards = {{.LastMission = "t2b"}, {.LastMission = "L2b", .Name = "STR_PVP"}};
    // With the tutorial won, "l01_t01_pve01" is the first mission open to the player.
    Win({"l00_t00_tut1001"});
  }
  // Adds to the missions already won and doesn't check their order, so a test can win a late
  // mission without the ones before it.
  void Win(std::initializer_list<const char*> missions) {
    for (const char* id : missions) profile.Progress.CompletedMissions.Add({id});
  }

  Db::Data database;
  Usr::Data::UserProfile profile;
  Usr::User user{profile, database};
};

}  // namespace

TEST_F(ProgressTest, CalculatesMissionOrder) {
  struct {
    const char* id;
    int all, league, tier;
  } cases[] = {{"l01_t01_pve01", 0, 0, 0},
               {"l01_t01_pvp04", 3, 3, 3},
               {"camp1", -1, -1, -1},
               {"t2a", 4, 4, 0},
               {"L2b", 7, 1, 1}};
  for (const auto& [id, all, league, tier] : cases) {
    EXPECT_EQ(GetMainMissionAbsoluteOrder(id), all) << id;
    EXPECT_EQ(GetMainMissionInLeagueOrder(id), league) << id;
    EXPECT_EQ(GetMainMissionInTierOrder(id), tier) << id;
  }
  // An unknown mission gives -1 for the absolute order, whereas the order within a tier throws.
  EXPECT_EQ(GetMainMissionAbsoluteOrder("nowhere"), -1);
  EXPECT_THROW(GetMainMissionInTierOrder("nowhere"), Error);
  // The region has five missions, but the camp is not counted.
  EXPECT_EQ(GetMainMissionInTierCount(1, 1), 4);
  // The next missions are those that name this one as their predecessor, so a branch in the path
  // gives more than one.
  EXPECT_EQ(GetNextMissions("l01_t01_pve02"), (std::vector<std::string>{"camp1", "l01_t01_pvp03"}));
  EXPECT_TRUE(GetNextMissions("nowhere").empty());
}

TEST_F(ProgressTest, FindsNeighbouringRegions) {
  // The next region can't be entered before "l01_t01_pvp04" is won, and nothing lies before the
  // first region. In both cases the same region is returned.
  EXPECT_EQ(GetNeigbourRegion(1, 1, true), LeagueTierPair(1, 1));
  EXPECT_EQ(GetNeigbourRegion(1, 1, false), LeagueTierPair(1, 1));
  Win({"l01_t01_pvp04"});
  // The last pair is repeated because a step forward from the final region stays there.
  LeagueTierPair regions[] = {{1, 1}, {1, 2}, {2, 1}, {2, 1}};
  for (int i = 0; i < 3; i++)
    EXPECT_EQ(GetNeigbourRegion(regions[i].LeagueIndex, regions[i].TierIndex, true), regions[i + 1]);
  for (int i = 2; i > 0; i--)
    EXPECT_EQ(GetNeigbourRegion(regions[i].LeagueIndex, regions[i].TierIndex, false), regions[i - 1]);
  // Winning "l01_t01_pvp04" has unlocked "t2a" in tier 2. Nothing in the second league is finished
  // or unlocked, hence -1.
  EXPECT_EQ(TierForLastFinishedOrUnlockedMission(1), 2);
  EXPECT_EQ(TierForLastFinishedOrUnlockedMission(2), -1);
  // A league without a name is called a chapter and gets its number.
  EXPECT_EQ(GetLeagueName(1), texts.GetText("STR_MAP_CHAPTER") + " 1");
  EXPECT_EQ(GetLeagueName(2), texts.GetText("STR_PVP"));
}

TEST_F(ProgressTest, FlagFollowsProgress) {
  EXPECT_EQ(GetLastSelectedMissionId(), "l01_t01_pve01");
  Win({"l01_t01_pve01", "l01_t01_pve02"});
  // "l01_t01_pve02" unlocks both the camp and the next main mission. Without a saved selection the
  // flag goes to the camp, while the main path ignores it.
  EXPECT_EQ(GetLastSelectedMissionId(), "camp1");
  EXPECT_EQ(GetLastUnlockedMainPathMissionId(), "l01_t01_pvp03");
  EXPECT_TRUE(IsMissionActive("l01_t01_pvp03"));  // The second to last mission of its region.
  // A saved mission that doesn't exist is ignored, and the flag falls back to the progress.
  SaveLastSelectedMission("gone");
  EXPECT_EQ(GetLastSelectedMissionId(), "camp1");
  // A saved mission is returned even if it is still locked. The current region doesn't follow it
  // there.
  SaveLastSelectedMission("L2a");
  EXPECT_EQ(GetLastSelectedMissionId(), "L2a");
  EXPECT_EQ(ResolveCurrentRegion(), LeagueTierPair(1, 1));

  user.HasFeature = [](std::string_view flag) { return flag == "repeatable_missions"; };
  EXPECT_EQ(ResolveCurrentRegion(), LeagueTierPair(1, 1));  // The second league is still locked.
  profile.Progress.LeaguesFinished = 1;
  EXPECT_EQ(ResolveCurrentRegion(), LeagueTierPair(2, 1));
  // A mission that was just finished takes precedence over the saved selection, so the map returns
  // from the second league to region (1, 1).
  settings.Save("LastFinishedMission", "l01_t01_pve02");  // This has just unlocked the next mission.
  EXPECT_EQ(ResolveCurrentRegion(), LeagueTierPair(1, 1));
  ClearLastFinishedMissionId();
  EXPECT_EQ(GetLastFinishedMissionId(), "");
}

TEST_F(ProgressTest, LeagueCanBeFinishedAfterLastMission) {
  EXPECT_FALSE(CanFinishLeague(1));
  // "t2b" is the LastMission of the first league. The earlier missions aren't won here, so that
  // one alone decides.
  Win({"t2b"});
  EXPECT_TRUE(CanFinishLeague(1));
  EXPECT_TRUE(IsLastMissionInLeagueFinished(0));
  // One of two quests is not enough, and the order in which they are claimed doesn't matter. The
  // league could already be finished above with neither of them claimed.
  profile.QuestProgress.Claimed = {"q2"};
  EXPECT_FALSE(LeagueQuestsFinished(1));
  profile.QuestProgress.Claimed.push_back("q1");
  EXPECT_TRUE(LeagueQuestsFinished(1));
  // A league can be finished once. Doing so unlocks the next league and no more than that.
  profile.Progress.LeaguesFinished = 1;
  EXPECT_FALSE(CanFinishLeague(1));
  EXPECT_TRUE(IsLeagueFinished(1) && IsLeagueUnlocked(2) && !IsLeagueUnlocked(3));
}

TEST_F(ProgressTest, ArenaLeaguesCountFromZero) {
  using namespace App::Ui;
  database.Leagues.Set("arena", {{.LeagueVictoryCard = "a", .LeagueVictoryCardAmount = "5"}, {}});
  EXPECT_EQ(ArenaUtils::GetTrophies("arena"), 0);
  EXPECT_EQ(ArenaUtils::GetCardReward("arena", 0), std::pair(std::string("a"), std::string("5")));
  // There are two leagues, 0 and 1. An index past the end gives an empty result, while an unknown
  // arena throws.
  EXPECT_FALSE(ArenaUtils::GetLeagueDefinition("arena", 2));
  EXPECT_THROW(ArenaUtils::GetLeaguesDefinition("moon"), Error);
  // Quest ids count leagues from 1, so "League03" belongs to index 2. The second quest has a
  // fitting id but lacks the arena's quest type, so it is rejected below.
  database.Quests.Set("PvpQuestArenaLeague03Easy", {.Id = "PvpQuestArenaLeague03Easy", .QuestType = "Pvp_arena"});
  database.Quests.Set("PvpQuestArenaLeague03Normal", {.Id = "PvpQuestArenaLeague03Normal"});
  EXPECT_TRUE(ArenaUtils::IsPvpQuestForArenaAndLeague("PvpQuestArenaLeague03Easy", "arena", 2));
  EXPECT_FALSE(ArenaUtils::IsPvpQuestForArenaAndLeague("PvpQuestArenaLeague03Normal", "arena", 2));
  EXPECT_EQ(NewArenaUtils::GetQuestForLeague(2)[1]->Id, "PvpQuestArenaLeague03Easy");
  // None of these quests is defined in the database. The state comes from the profile alone:
  // progress of 1 can be claimed, 0 is still running, and "z" counts as claimed without any
  // progress entry.
  profile.QuestProgress.Progress = {{"x", {1}}, {"y", {0}}};
  profile.QuestProgress.Claimed = {"z"};
  EXPECT_EQ(NewArenaUtils::ResolveQuestState("x") + NewArenaUtils::ResolveQuestState("y") +
                NewArenaUtils::ResolveQuestState("z"),
            "ForClaimRunningClaimed");

  using Slot = Usr::Data::ChestSlot;
  int64_t now = TimeUtils::UnixTimeNowMilliseconds();
  // The second chest is still marked as unlocking, but its time passed 5 ms ago, so it counts as
  // ready along with the first. The third needs another minute. Three used slots still leave a
  // free one.
  profile.ChestSlots = {{.ChestStatus = Slot::Status::Ready},
                        {.ChestStatus = Slot::Status::Unlocking, .AvailableFrom = now - 5},
                        {.ChestStatus = Slot::Status::Unlocking, .AvailableFrom = now + 60000}};
  EXPECT_EQ(QxArenaUtils::ArenaChestReadyCount(), 2);
  EXPECT_TRUE(QxArenaUtils::ExistsFreeSlot());
  // Hours aren't turned into days, and the text starts with a space.
  EXPECT_EQ(QxArenaUtils::SecToHMFormat(25 * 3600), " 25h 0m");
  EXPECT_EQ(QxArenaUtils::SecToMSFormat(65), " 1m 5s");
  // 14400000 / 3600000 = 4.
  EXPECT_EQ(QxArenaUtils::MilisecToHours(14400000), "4h");
}

TEST_F(ProgressTest, EventModelFollowsServer) {
  using namespace App::Ui;
  using Status = EventModel::Status;
  database.LiveOpsEvents.Set("solo", {.EventId = "solo",
                                      .EventType = "SoloGrind",
                                      .MaxStamina = 5,
                                      .StaminaReplenish = 600000,
                                      .RewardTiers = {{{}, 1}, {{}, 2}, {{}, 4}},
                                      .MissionIds = {"m0", "m1", "m2"},
                                      .SkippingCosts = {{.Hard = 1}, {.Hard = 2}}});
  database.LiveOpsEvents.Set("hunt", {.EventId = "hunt", .EventType = "Hunter", .MissionIds = {"h"}});
  int64_t now = TimeUtils::UnixTimeNowMilliseconds();
  profile.LiveOpsEvents = {
      {.Id = "solo",
       .Status = Status::ONGOING,
       .EndTime = now + 90000,
       .Progress = 2,
       .Stamina = 2,
       .LastStaminaTick = now - 1500000,
       .Phases = {{.UnlocksAt = now + 30000, .PointLimit = 1}, {.UnlocksAt = now + 60000, .PointLimit = 2}}},
      {.Id = "unknown", .Status = Status::ONGOING},
      {.Id = "hunt", .Status = Status::CLOSING, .Progress = 40}};

  // "unknown" has no definition and is skipped. The closing event comes first although the profile
  // lists it last.
  auto models = EventModelFactory::CreateEventModels({Status::CLOSING, Status::ONGOING});
  ASSERT_EQ(models.size(), 2u);
  EXPECT_EQ(models[0]->GetMissionId(), "h");  // The only mission of this event is repeated.
  EventModelPtr solo = models[1];
  // The last tick was 1500000 ms ago and a point takes 600000 ms. That makes two whole points, so
  // 2 + 2 = 4, which is below the maximum of 5.
  EXPECT_EQ(solo->GetCurrentStamina(), 4);
  // Progress is measured against the last reward tier: 2 / 4.
  EXPECT_EQ(solo->GetProgress100(), 0.5f);
  // Progress 2 reaches the first two tiers, and the lower one has to be claimed first.
  EXPECT_EQ(solo->GetRewardTierIndexForClaim(), 0);
  // Progress is the index into the missions and the skipping costs. At 2 it picks "m2" but lies
  // past the two costs.
  EXPECT_EQ(solo->GetMissionId(), "m2");
  EXPECT_EQ(solo->GetSkippingCost().Hard, 0);  // This step has no price.
  EXPECT_NEAR(solo->GetTimeLeftInSec(), 90, 1);
  EXPECT_NEAR(solo->GetTimeLeftUntilNextPhaseInSec(), 30, 1);
  // The model reads the profile each time, so it sees this change without an event.
  profile.LiveOpsEvents[0].Progress = 1;
  EXPECT_EQ(solo->GetSkippingCost().Hard, 2);

  int updates = 0;
  solo->OnUpdate.Add([&] { updates++; });
  // The event disappears from the profile while a model still refers to it. The model must report
  // it as closed with no time left, instead of keeping old data.
  profile.LiveOpsEvents.clear();
  user.Events.OnLiveOpsUpdated();
  EXPECT_EQ(updates, 1);
  EXPECT_EQ(solo->Active().Status, Status::CLOSED);
  EXPECT_EQ(solo->GetTimeLeftInSec(), 0);
  EXPECT_THROW(EventModel("unknown"), Error);
  models.clear();
  solo.reset();
  EXPECT_FALSE(user.Events.OnLiveOpsUpdated.HasListeners() && updates > 1);
  // An event type that isn't known opens the solo window.
  EXPECT_EQ(EventWindowOpener::GetWindowName({.EventType = "Dance"}), "SoloEventWindow");
}

TEST_F(ProgressTest, HunterEventRequiresHunterInTeam) {
  using namespace App::Ui;
  database.LiveOpsEvents.Set(
      "hunt",
      {.EventId = "hunt", .EventType = "Hunter", .RewardTiers = {{{}, 1, 0, 0, 0, "a,b"}, {{}, 2, 0, 0, 0, "c"}}});
  // Tier 0 is claimed, so the battle is for tier 1, which asks for "c". That card is in the team.
  profile.LiveOpsEvents = {{.Id = "hunt", .RewardTierClaimed = 0}};
  Usr::Data::CardInfo card;
  card.Id = "c";
  profile.Cards.OwnedCards.Set("c", card);
  profile.Cards.Teams.resize(1);
  profile.Cards.Teams[0][1] = "c";
  EXPECT_TRUE(EventUtils::CanStartHunterBattle("hunt", {}));
  // Without an event there is no required hunter.
  EXPECT_TRUE(EventUtils::CanStartHunterBattle("", {}));
  // Now tier 0 is next. It asks for "a" or "b", and the team has neither, so the call also opens a
  // message. The message needs a moment before its text can be read.
  profile.LiveOpsEvents[0].RewardTierClaimed = -1;
  EXPECT_FALSE(EventUtils::CanStartHunterBattle("hunt", {}));
  Wait(0.5);
  EXPECT_EQ(TextOf("LblQuestion"), texts.GetText("STR_EVENT_HUNTER_NO_REQUIRED_HEROES"));
}
