/*
 * Checks how the quests window sorts, describes and updates its rows, and what it asks of the
 * server. A test adds quests with AddQuest, opens the window with Open and gets the visible rows
 * as one string from Rows. Quests have to be in place before Open, since the window fills its
 * lists then. Later changes reach it through Refresh, OnDailyReset or the user's event.
 */
#include "../cards/cards_test.h"
#include "data/quest_tasks.h"
#include "player/register.h"
#include "quests/quests_window.h"
#include "quests/register.h"
#include "ui_common/time_utils.h"

using App::Db::QuestDefinition;

struct QuestsTest : CardsTest {
  QuestsTest() {
    App::RegisterPlayer(world);
    App::RegisterQuests(world);
    // The daily quests are 90 minutes old and so still valid. Without this the window would ask
    // for new ones, and that request would turn up in Sent.
    profile.QuestProgress.DailyRegenerationTimestamp = TimeUtils::UnixTimeNowMilliseconds() - int64_t(90) * 60000;
  }
  // With an empty done the quest gets no progress entry, which is different from an entry of 0:
  // the profile then doesn't list the quest at all.
  void AddQuest(const std::string& id, const char* type, const char* category,
                std::vector<QuestDefinition::TaskDefinition> tasks, std::vector<int> done = {}) {
    database.Quests.Set(id,
                        {.Id = id, .QuestType = type, .Category = category, .Tasks = std::move(tasks), .RewardHC = 20});
    if (!done.empty()) profile.QuestProgress.Progress.push_back({id, std::move(done)});
  }
  Ref<QuestsLandingController> Open() {
    auto window = ui->WindowManager.OpenWindow("QuestsLandingWindow");
    Frames(30);
    // A window that fails to open stays null after the cast, so the tests check the result.
    return static_cast<QuestsLandingController*>(window.Get());
  }
  template <class Row>
  std::string Rows() {
    std::string all;
    // The lists are on separate pages and a page that isn't open is inactive, so the search
    // includes inactive objects. The row's own flag then leaves out rows that are hidden
    // themselves, but keeps those hidden with their page.
    for (const Ref<Row>& row : world.GetAll<Row>(Engine::Include::Inactive)) {
      if (row->Owner()->IsActiveSelf() && row->QProgress.Def)
        all += row->QProgress.Def->Id + (row->IsClaimed ? "+ " : row->IsCompleted ? "! " : " ");
    }
    return all;
  }
};

TEST_F(QuestsTest, SortsQuestsByProgress) {
  AddQuest("walk", "Static", "Easy", {{.Type = "wonMissionPVE", .Count = 5}}, {3});
  AddQuest("run", "Static", "Easy", {{.Type = "wonMissionPVE", .Count = 5}}, {7});
  // This quest has 5 of 6 steps done and goes before "walk" with 3 of 5. The average of its two
  // tasks would be 0.5 and put it behind.
  AddQuest("two things", "Static", "Easy", {{.Type = "gotSoft", .Count = 5}, {.Type = "gotHard", .Count = 1}}, {5, 0});
  AddQuest("old", "Static", "Easy", {{.Type = "gotSoft", .Count = 5}});
  AddQuest("hard", "Daily", "Hard", {{.Type = "gotSoft", .Count = 5}}, {0});
  AddQuest("normal", "Daily", "Normal", {{.Type = "gotSoft", .Count = 5}}, {0});
  AddQuest("easy", "Daily", "Easy", {{.Type = "gotSoft", .Count = 5}}, {5});
  AddQuest("league", "Pvp_arena", "Easy", {{.Type = "gotSoft", .Count = 5}}, {5});
  // Progress for a quest without a definition must not break the counts or the list.
  profile.QuestProgress.Progress.push_back({"unknown", {1}});
  profile.QuestProgress.Claimed = {"old", "unknown"};

  // The two are "run", whose 7 exceeds the 5 required, and "easy". "league" is complete too, but
  // arena quests don't count here, and "old" has already been claimed.
  EXPECT_EQ(QuestsUtils::GetCompletedQuestsCount(), 2);
  EXPECT_TRUE(QuestsUtils::IsQuestTypeCompleted("Static"));
  ASSERT_TRUE(Open());
  EXPECT_EQ(Rows<MainQuestItemController>(), "run! two things walk old+ ");
  // After the completed quest come those without progress, the easier one first, although "hard"
  // was added before "normal".
  EXPECT_EQ(Rows<DailyQuestItemController>(), "easy! normal hard ");
  Ref<MainQuestItemController> walk = world.Find("BtnClaim_0") ? world.GetAll<MainQuestItemController>()[2] : nullptr;
  ASSERT_TRUE(walk);  // The page with the completed quest is open.
  EXPECT_EQ(walk->LblProgress->Text(), "3/5");
  EXPECT_FLOAT_EQ(walk->ImgBarFill->Fill(), 0.6f);
}

TEST_F(QuestsTest, DescribesTasks) {
  database.Missions.Set("m7", {.Id = "m7", .Order = 7});
  struct {
    QuestDefinition::TaskDefinition task;
    const char* text;
    bool hasShowBtn;
  } cases[] = {
      {{.Type = "gotSoft", .Count = 500}, "Collect <color=#FFCA11FF>500</color>", false},
      {{.Type = "killedMinionRanged", .Param = "True", .Count = 2},
       "Beat <color=#FFCA11FF>2</color> opponents who come up close",
       false},
      {{.Type = "finishMission", .Param = "m7", .Count = 1}, "Win mission <color=#FFCA11FF>7</color>", true},
      {{.Type = "wonMissionPVE", .Param = "m7", .Count = 1}, "Win mission <color=#FFCA11FF>7</color>", false},
      {{.Type = "joinClan"}, "Find yourself a clan", true},
      {{.Type = "GotSoft", .Count = 3}, "", true},
      {{.Type = "1", .Count = 3}, "", true},
  };
  for (const auto& [task, text, hasShowBtn] : cases) {
    QuestsUtils::TaskDescription described = QuestsUtils::GetTaskDescription(task);
    // Every string starts with an empty one, so the second condition is needed to prove that an
    // unknown type has no text.
    EXPECT_TRUE(described.Text.starts_with(text) && described.Text.empty() == std::string_view(text).empty())
        << described.Text;
    EXPECT_EQ(described.HasShowBtn, hasShowBtn) << text;
  }
  // Coins only cost gems in the shop, so this quest doesn't lead there.
  EXPECT_FALSE(QuestsUtils::HasTaskLink({.Type = "gotSoft"}));
  // An invalid quest keeps its row.
  AddQuest("lost", "Static", "Easy", {{.Type = "wonMissionPVE", .Param = "gone", .Count = 1}}, {0});
  ASSERT_TRUE(Open());
  EXPECT_EQ(Rows<MainQuestItemController>(), "lost ");
  // Describing the task fails because mission "gone" doesn't exist. The error is logged with the
  // quest's id, and the window still opens.
  EXPECT_EQ(std::exchange(log, ""), "The key \"gone\" was not present in the dictionary. the quest \"lost\"\n");
}

TEST_F(QuestsTest, EveryTaskTypeHasText) {
  // The first name is "none", which needs no text. Each type is tried with and without a mission,
  // because the parameter can select a different text.
  for (std::string_view type : EnumNames(App::Db::TaskType::none).subspan(1)) {
    for (const char* param : {"", "m7"}) {
      database.Missions.Set("m7", {.Id = "m7", .Order = 7});
      std::string text = QuestsUtils::GetTaskDescription({.Type = std::string(type), .Param = param, .Count = 3}).Text;
      // A missing translation would leave its key in the text, which is what the search for
      // "STR_QUEST" finds.
      EXPECT_TRUE(!text.empty() && text.find("STR_QUEST") == text.npos) << type << " " << param << ": " << text;
    }
  }
}

TEST_F(QuestsTest, RequestsRewardOnce) {
  AddQuest("done", "Daily", "Easy", {{.Type = "gotSoft", .Count = 5}}, {5});
  ASSERT_TRUE(Open());
  world.Find("BtnWhole_0")->Get<Engine::Button>()->Click();
  // The whole list of messages is compared, so a repeated claim or an unwanted refresh would fail
  // here as well.
  EXPECT_EQ(Sent(), R"([{"id":1,"type":"claim_quest_reward","questId":"done"}])");
}

TEST_F(QuestsTest, RequestsNewQuestsEachDay) {
  // This is exactly 24 hours ago, so the quests have expired. The player can't go back while the
  // new ones are being requested.
  profile.QuestProgress.DailyRegenerationTimestamp = TimeUtils::UnixTimeNowMilliseconds() - 86400000;
  Ref<QuestsLandingController> window = Open();
  ASSERT_TRUE(window);
  EXPECT_FALSE(world.Find("BtnBack")->Get<Engine::Button>()->IsInteractable());
  Wait(3);
  // Three seconds pass without an answer, and still a single request is sent.
  EXPECT_EQ(Sent(), R"([{"id":1,"type":"refresh"}])");

  // Plays the part of the server's answer: the time is recent again, but there are no daily
  // quests, so the label has to say so.
  profile.QuestProgress.DailyRegenerationTimestamp = TimeUtils::UnixTimeNowMilliseconds() - int64_t(90) * 60000;
  window->DailyQuest->OnDailyReset();
  EXPECT_TRUE(window->DailyQuest->LblNoQuests->IsActive());
}

// If the list gets shorter, the rows that are no longer needed must not react to taps.
TEST_F(QuestsTest, ShorterListHidesSurplusRows) {
  for (const char* id : {"a", "b", "c"}) AddQuest(id, "Static", "Easy", {{.Type = "gotSoft", .Count = 5}}, {5});
  Ref<QuestsLandingController> window = Open();
  // The quests "b" and "c" keep their definitions but lose their progress, which is enough to drop
  // them from the list. No frame runs before the check, so their rows have to be hidden by Refresh
  // itself.
  profile.QuestProgress.Progress.resize(1);
  window->Refresh();
  EXPECT_EQ(Rows<MainQuestItemController>(), "a! ");
}

TEST_F(QuestsTest, UpdateKeepsScrollPosition) {
  // Fifteen rows make the list long enough to scroll. They all have the same progress, so the
  // check of the rows also shows that equal quests keep their order.
  for (int i = 0; i < 15; i++)
    AddQuest("q" + std::to_string(i), "Static", "Easy", {{.Type = "gotSoft", .Count = 5}}, {1});
  Ref<QuestsLandingController> window = Open();
  // No quest is complete here, so the test opens the page itself. The frame after it lets the list
  // take its size before it is scrolled.
  window->BookmarkCntr->BookmarkClick(1);
  Frames(1);
  Engine::ScrollView& list = *window->MainQuests->MainQuestScroll->ScrollRect;
  list.SetVerticalPosition(0.25f);
  Frames(2);
  std::string rows = Rows<MainQuestItemController>();
  user.Events.OnQuestProgressUpdated();
  Frames(2);
  EXPECT_NEAR(list.NormalizedPosition().y, 0.25f, 0.001f);
  EXPECT_EQ(Rows<MainQuestItemController>(), rows);
}
