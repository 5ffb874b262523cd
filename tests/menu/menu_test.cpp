/*
 * Opens the lobby's landing page in the main frame and checks the order and state of its chapters,
 * and the animation that plays once when a chapter is unlocked. The fixture fills a small database
 * and a profile; the tests then change the profile and open the page again to see the effect. In
 * the unlock test the waiting times add up, so a changed wait shifts the checks after it.
 */
#include "../player/player_test.h"
#include "battle/view/register.h"
#include "cards/register.h"
#include "engine/canvas/scroll_view.h"
#include "events/game_events_controller.h"
#include "events/register.h"
#include "inbox/register.h"
#include "map/register.h"
#include "menu/landing_controller.h"
#include "menu/register.h"
#include "quests/register.h"
#include "rewards/register.h"

using namespace App;
using namespace App::Ui;

namespace {

// The lobby's home page, for a campaign of three chapters.
struct LandingTest : PlayerTest {
  LandingTest() {
    Ui::RegisterInbox(world);
    RegisterBattleView(world);
    RegisterCards(world);
    RegisterRewards(world);
    RegisterEvents(world);
    RegisterQuests(world);
    RegisterMap(world);
    RegisterMenu(world);
    // Starts without stored settings, so nothing that an earlier test saved can influence the
    // page.
    settings.DeleteAll();
    ui->Context.GameEventsController = &news;
    database.Missions.Set("one", {.Id = "one", .MissionType = Db::MissionTypes::MapMain, .League = 2, .Tier = 1});
    database.Missions.Set(
        "two",
        {.Id = "two", .MissionType = Db::MissionTypes::MapMain, .League = 2, .Tier = 1, .PreviousMissionId = "one"});
    database.Missions.Set(
        "three",
        {.Id = "three", .MissionType = Db::MissionTypes::MapMain, .League = 2, .Tier = 1, .PreviousMissionId = "two"});
    // Shares the league with the three missions above but has another type. It isn't counted: with
    // "one" completed, the page shows 1/3 and not 1/4.
    database.Missions.Set("camp", {.Id = "camp", .MissionType = Db::MissionTypes::MapCamp, .League = 2, .Tier = 1});
    database.MapProgress = {{{}}, {{}}, {{}}};
    database.MapLeagueRewards = {{.Icon = "league_1"}, {.Icon = "league_2"}, {.Icon = "league_3"}};
    // Together with MapLeague, this makes chapter 1 done, chapter 2 open and chapter 3 locked.
    profile.Progress.LeaguesFinished = 1;
    profile.Progress.MapLeague = 2;
    profile.Progress.CompletedMissions.Add({"one"});
    // Lets the frame's page name lead to the landing prefab, so that Open finds a
    // LandingController in the content.
    world.Assets.AddText("Prefabs/Ui/Components/Menu/MainFrame/PageContent.json",
                         R"({"is": "Prefabs/Ui/Components/Menu/MainFrame/LandingContent"})");
    frame = ui->GetController<Lib::Ui::MainFrameController>();
  }
  void Open() {
    frame->OpenContent("PageContent");
    page = frame->GetMiddleContent()->Get<LandingController>();
    Frames(2);
  }
  // Lists the chapters in the order shown, such as "2 open 1/3, 3 locked, ". An active chapter
  // counts as open whatever its lock icon says, and one with neither sign counts as done.
  std::string Chapters() {
    std::string all;
    for (const Ref<Engine::Object>& item : page->LeaguesContainer->Children()) {
      const auto& chapter = *item->Get<LandingLeagueItem>();
      all += chapter.Id() +
             (chapter.ActiveChapter->IsActive() ? " open " + chapter.MissionRangeText->Text()
              : chapter.LockIcon->IsActive()    ? " locked"
                                                : " done") +
             ", ";
    }
    return all;
  }

  GameEventsController news;
  Ref<Lib::Ui::MainFrameController> frame;
  Ref<LandingController> page;
};

}  // namespace

TEST_F(LandingTest, FinishedChaptersAreListedLast) {
  Open();
  EXPECT_EQ(Chapters(), "2 open 1/3, 3 locked, 1 done, ");
  page->Refresh();
  // Refreshing has to reuse or replace the items, not add three more.
  EXPECT_EQ(page->LeaguesContainer->Children().size(), 3u);
  Click("BtnLanding_3");
  Wait(0.5);
  EXPECT_EQ(TextOf("LblMessage"), "One at a time! Land 2 comes first.");
}

TEST_F(LandingTest, FinishedChapterUnlocksNextOneOnce) {
  Open();
  // Leaves the page before the progress changes, so that opening it again is what reveals the
  // finished chapter.
  frame->OpenContent("PlainContent");
  profile.Progress.LeaguesFinished = 2;
  profile.Progress.MapLeague = 3;
  Open();
  EXPECT_TRUE(page->IsPlayingChapterUnlock());
  page->Refresh();                                       // Must not start the animation again.
  EXPECT_EQ(Chapters(), "2 open , 3 locked, 1 done, ");  // The number of missions isn't shown any more.
  // The lock has to vanish between 3.9 and 4.1 seconds after the page was opened.
  Wait(3.9);
  EXPECT_TRUE(page->GetLeagueItem(3)->LockIcon->IsActive());
  Wait(0.2);
  EXPECT_FALSE(page->GetLeagueItem(3)->LockIcon->IsActive());
  // Now 7.8 seconds have passed; the change to the next page is expected before 8.3.
  Wait(3.7);
  EXPECT_EQ(frame->GetMiddleContent()->Name(), "PageContent");
  Wait(0.5);
  EXPECT_EQ(frame->GetMiddleContent()->Name(), "PveContentLanding");
  // The animation outlasts the change of page, so the old page is still asked here.
  EXPECT_TRUE(page->IsPlayingChapterUnlock());
  Wait(3);
  EXPECT_FALSE(page->IsPlayingChapterUnlock());
  Open();
  EXPECT_FALSE(page->IsPlayingChapterUnlock());
  // Chapter 3 shows 0/0 since the database has no missions for league 3.
  EXPECT_EQ(Chapters(), "3 open 0/0, 1 done, 2 done, ");
}
