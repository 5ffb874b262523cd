/*
 * Tests how full a league's bar is, and what the leaderboard window shows and requests. The
 * fixture builds seven leagues and a reply with 200 records, which tests can change before calling
 * Open. If Open gets the reply, the window needs no request; without one, it has to ask the
 * server.
 */
#include "../rewards/rewards_test.h"
#include "../ui_common/ui_common_test.h"
#include "arena/leaderboard_window.h"
#include "arena/league_window.h"
#include "arena/register.h"

// 1500 is halfway from 1000 to 2000, hence 0.5. 1010 would give 0.01 and is raised to 0.05, but
// exactly 1000 stays at 0. In the last case the range is empty, so a plain division would divide
// by zero.
TEST(LeagueWindowTest, ShowsAtLeastFivePercentUnlessEmpty) {
  EXPECT_FLOAT_EQ(LeagueWindowController::GetFill(1500, 2000, 1000), 0.5f);
  EXPECT_FLOAT_EQ(LeagueWindowController::GetFill(1010, 2000, 1000), 0.05f);
  EXPECT_EQ(LeagueWindowController::GetFill(1000, 2000, 1000), 0);
  EXPECT_EQ(LeagueWindowController::GetFill(5, 5, 5), 0) << "no trophies are needed for the next league";
}

namespace {

struct LeaderboardTest : RewardsTest {
  LeaderboardTest() {
    RegisterArena(world);
    std::vector<App::Db::LeagueDefinition> leagues;
    // The leagues cover 0 to 99 trophies, 100 to 199 and so on, up to 600 to 699.
    for (int i = 0; i < 7; i++)
      leagues.push_back({.Arena = "arena",
                         .League = std::to_string(i + 1),
                         .Start = 100 * i,
                         .End = 100 * i + 99,
                         .LeagueName = "League " + std::to_string(i + 1)});
    database.Leagues.Set("arena", leagues);
    profile.LeagueIndexes.Set("arena", 2);
    profile.Id = "me";
    // Trophies fall from 300 to 101. The player's record has index 120 and is therefore in place
    // 121.
    for (int i = 0; i < 200; i++)
      reply.Records.push_back(
          {.Key = "k" + std::to_string(i), .Id = i == 120 ? "me" : "p" + std::to_string(i), .Trophies = 300 - i});
  }
  LeaderboardWindowController& Open(LeaderboardWindowController::ArenaContentControllerParams params) {
    Ref<Lib::Ui::WindowController> window = ui->WindowManager.OpenWindow("LeaderboardWindow", params);
    Wait(0.6);
    return *window->Get<LeaderboardWindowController>();
  }
  App::Net::Api::GetLeaderboardResponse reply;
};

}  // namespace

TEST_F(LeaderboardTest, ShowsPlayersRankAndCreatesOnlyVisibleRows) {
  LeaderboardWindowController& window = Open({reply});
  std::vector<Ref<LeagueController>> leagues = window.Owner()->FindAllInChildren<LeagueController>();
  ASSERT_EQ(leagues.size(), 7u);
  // The highest league comes first, so position 4 holds index 6 - 4 = 2, the player's league.
  EXPECT_EQ(leagues[0]->LeagueIndex(), 6);
  EXPECT_EQ(leagues[4]->LeagueIndex(), 2);
  EXPECT_TRUE(leagues[4]->IsOpen());
  EXPECT_EQ(window.RankText->Text(), "Your place 121");
  std::vector<Ref<LeaderboardItem>> rows = window.Owner()->FindAllInChildren<LeaderboardItem>();
  EXPECT_TRUE(std::ranges::any_of(rows, [](const auto& row) { return row->MemberId == "me"; }));
  // The player's row exists although it is far down the list, yet most of the 200 records have no
  // row.
  EXPECT_LT(rows.size(), 15u);
  EXPECT_EQ(SentWithoutIds(), "");
  leagues[4]->Close();
  EXPECT_EQ(leagues[4]->Get<Engine::Rectangle>()->Size(), leagues[3]->Get<Engine::Rectangle>()->Size());
}

TEST_F(LeaderboardTest, ShowsRankOfPlayerOutsideTheList) {
  // Removes the player's own record, so the place can only come from PlayersPosition, which is
  // shown without adding 1.
  reply.Records.resize(50);
  reply.PlayersPosition = 121;
  EXPECT_EQ(Open({reply}).RankText->Text(), "Your place 121");
}

TEST_F(LeaderboardTest, RequestsEachLeagueOnce) {
  LeaderboardWindowController& window = Open({});
  EXPECT_EQ(
      SentWithoutIds(),
      R"([{"type":"get_leaderboard","arena":"arena","leaderboard":1,"league":0,"event":null,"positionOnly":false}])");
  // The first league in the window has index 6, as in the request below. Opening it again after
  // closing must not send a second request.
  LeagueController& top = *window.Owner()->FindAllInChildren<LeagueController>().front();
  top.Open(true);
  top.Close();
  top.Open(true);
  EXPECT_EQ(
      SentWithoutIds(),
      R"([{"type":"get_leaderboard","arena":"arena","leaderboard":2,"league":6,"event":null,"positionOnly":false}])");
}
