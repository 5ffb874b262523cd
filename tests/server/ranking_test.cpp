/*
 * Checks rankings, player records and clan searches by calling the server's functions directly on
 * a database file, without a network. The fixture passes its own time to them, so a test moves to
 * another season or week by increasing now. Report stores a score, Ranking reads the leaderboard
 * back, and Ask sends a JSON action through the same handlers as a request. Accounts in players
 * are copies in memory: the store knows their changes only after WriteAccount.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "../folder.h"
#include "base/files.h"
#include "server/clans.h"
#include "server/leaderboard.h"
#include "server/players.h"
#include "server/trophies.h"

using namespace App;

// The leaderboards and clan lists of a server with many players.

namespace {

using Server::Season, Server::Week;

// The order of the fields matters: the file needs the folder, and the store needs the file. They
// are destroyed in reverse, so the store is closed before the folder goes away. Ranking and Ask
// act as players[0], so a test must add a player before it calls them.
struct RankingTest : testing::Test {
  Folder folder;
  std::string file = folder.Path / "server.db";
  std::unique_ptr<const Db::Data> data =
      Db::JSONDataFactory().Create(IOUtils::LoadText(BINARY_DIR "/content/Data/gamedb.json"));
  std::unique_ptr<Server::Store> store = std::make_unique<Server::Store>(file);
  // The exact start of season 700, so adding Season once leads to the start of season 701.
  int64_t now = 700 * Season;
  std::vector<Server::Account> players;

  void Report(size_t player, int score) {
    Server::RequestContext context(players[player], *data, *store, now);
    Server::Leaderboard::OfArena(context, "arena").UpdateScore(context, score);
  }
  // Returns the players in the order of the leaderboard. All of their scores must be higher than those of the bots.
  std::vector<size_t> Ranking() {
    std::vector<size_t> ranking;
    Server::RequestContext context(players[0], *data, *store, now);
    Net::Api::GetLeaderboardResponse board;
    Server::Leaderboard::OfArena(context, "arena").FillResponse(context, board);
    for (const auto& record : board.Records) {
      auto player = std::ranges::find(players, record.Id, [](const auto& account) { return account.Profile.Id; });
      // Records of bots aren't in players and are skipped. This is why positions in this list
      // equal real ranks only while no bot stands above a player.
      if (player != players.end()) ranking.push_back(size_t(player - players.begin()));
    }
    for (size_t i = 0; i < players.size(); i++) {
      Server::RequestContext own(players[i], *data, *store, now);
      auto shown = std::ranges::find(ranking, i);
      // Each player's own rank must agree with the list. Players who aren't on the leaderboard
      // have rank 0.
      int rank = shown == ranking.end() ? 0 : 1 + int(shown - ranking.begin());
      EXPECT_EQ(Server::Leaderboard::OfArena(own, "arena").RankOf(own), rank) << i;
    }
    return ranking;
  }
  Json Ask(const Json& action) {
    Server::RequestContext context(players[0], *data, *store, now);
    return Json(Server::ActionHandlers().HandleAction(context, action)["detail"]);
  }
};

}  // namespace

TEST_F(RankingTest, OrdersPlayersByScoreAndThenById) {
  using Order = std::vector<size_t>;
  for (int i = 0; i < 6; i++) {
    players.push_back(Server::NewAccount(*data, *store, now));
    Server::WriteAccount(*store, players.back());
  }
  // Players 5, 1 and 2 share a score. Player 5 reports it first but comes last, so the id decides
  // and not the time. Player 3 reports nothing and is missing from the list.
  for (auto [player, score] : {std::pair(5, 100'000), {4, 300'000}, {1, 100'000}, {0, 200'000}, {2, 100'000}})
    Report(size_t(player), score);
  EXPECT_EQ(Ranking(), (Order{4, 0, 1, 2, 5}));
  Report(5, 100'001);
  EXPECT_EQ(Ranking(), (Order{4, 0, 5, 1, 2}));

  now += Season;  // Players who don't return keep about half of their trophies.
  Report(1, 120'000);
  Report(3, 50'100);
  // Player 4 keeps about 150,000, player 0 about 100,000, and the new 120,000 lies between them.
  // Player 3 is last with 50,100, so the 100,000 of player 2 must have shrunk to slightly more
  // than half.
  EXPECT_EQ(Ranking(), (Order{4, 1, 0, 5, 2, 3}));
  now += Season;  // After another season, they leave the leaderboard.
  EXPECT_EQ(Ranking(), (Order{1, 3}));

  // Simulate the database of an older server, which has no ranking tables and doesn't store the season of a score.
  for (const char* sql :
       {"DROP TRIGGER note_score", "DROP TABLE scores", "DROP TABLE score_blocks", "DROP TABLE unranked"})
    store->Query(sql);
  // Has no season after the score. The reopened store must still rank player 2, who had already
  // left the leaderboard.
  store->Write("score/arena", players[2].Profile.Id, "60050");
  store->Query("PRAGMA user_version = 0");
  // Opening the store has to rebuild the dropped tables from the scores. The new store is created
  // before the assignment destroys the old one, so both have the file open for a moment.
  store = std::make_unique<Server::Store>(file);
  EXPECT_EQ(Ranking(), (Order{1, 2, 3}));
  // If an older server runs again later, it keeps the tables, so its scores are ranked as well.
  store->Write("score/arena", players[3].Profile.Id, "70000 702");
  // Season 702 is the current one after two steps from 700, so the 70,000 count in full and put
  // player 3 first. The score was written without UpdateScore, so the tables must follow a plain
  // write.
  EXPECT_EQ(Ranking(), (Order{3, 1, 2}));
}

TEST_F(RankingTest, ShowsOtherPlayersAsInTheirAccounts) {
  for (int i = 0; i < 2; i++) players.push_back(Server::NewAccount(*data, *store, now));
  Server::Account& player = players[1];
  Server::RequestContext viewer(players[0], *data, *store, now);
  // Reads the player from the store, while expected() below builds the same record from the
  // account in memory. Both are compared as text, so every written field counts.
  auto found = [&] {
    auto info = Server::FindPlayer(viewer, "p/" + player.Profile.Id);
    return info ? WriteRecord(*info).Write() : "";
  };
  auto expected = [&] { return WriteRecord(Server::PublicInfo(viewer, player)).Write(); };
  Server::WriteAccount(*store, player);
  EXPECT_EQ(found(), expected());

  player.Profile.Name = "<b>Ann</b>";
  player.Profile.Trophies.Set("arena", 1234);
  player.Profile.Cards.OwnedCards.begin()->second.Level = 3;
  player.LastSeenAt = now;
  // The changes exist only in memory so far. This also proves that the comparison notices them.
  EXPECT_NE(found(), expected());
  Server::WriteAccount(*store, player);
  EXPECT_EQ(found(), expected());

  store->Delete("player overview", player.Profile.Id);  // Older servers don't write this record.
  EXPECT_EQ(found(), expected());

  // An account that can't be parsed counts as missing, and the player isn't found.
  store->Write("player", player.Key, "{");
  EXPECT_FALSE(Server::ReadAccount(*store, player.Key));
  EXPECT_EQ(found(), "");
}

TEST_F(RankingTest, FindsClansByNameAndSize) {
  players.push_back(Server::NewAccount(*data, *store, now));
  store->Write("clans", "founded", "by players");
  for (int i = 0; i < 70; i++) {
    // Even and odd numbers get different names, every tenth clan has a password, and the sizes run
    // from 1 to 30 and then start again. Clan 58, for example, is "Even Ones 58" with 29 members.
    Server::ClanState clan{.Key = "c" + std::to_string(100 + i),
                           .Name = (i % 2 ? "Odd \"ones\" " : "Even Ones ") + std::to_string(i),
                           .Password = i % 10 == 0 ? "secret" : "",
                           .Members = std::vector<std::string>(size_t(1 + i % 30), Server::BotKey(1, 1, i))};
    Server::WriteClan(*store, clan);
  }
  auto find = [&](const char* action) {
    std::vector<std::string> keys;
    Json answer = Ask(Json::Parse(action));
    for (auto [none, clan] : answer["clans"]) keys.push_back(clan["key"].Text());
    return keys;
  };
  using Keys = std::vector<std::string>;
  // Upper and lower case don't matter, and the text may go on after the query: 6 matches 6, 60,
  // 62, 64, 66 and 68. The highest key comes first, not the largest clan, as c106 and c166 both
  // have 7 members.
  EXPECT_EQ(find(R"({"id": 1, "type": "find_clan", "query": "EVEN ones 6"})"),
            (Keys{"c168", "c166", "c164", "c162", "c160", "c106"}));
  // The quotation marks are part of the name, so only 61, 63, 65, 67 and 69 match.
  EXPECT_EQ(find(R"({"id": 1, "type": "find_clan", "query": "\"ones\" 6"})").size(), 5u);
  // Both limits are inclusive. Only 28 and 58 give 1 + 28 = 29 members.
  EXPECT_EQ(find(R"({"id": 1, "type": "find_clan", "query": "", "minSize": 29, "maxSize": 29})"),
            (Keys{"c158", "c128"}));
  // 1682 is 29 × 58: the members of clan 58 times the last number in their bot keys.
  EXPECT_EQ(find(R"({"id": 1, "type": "find_clan", "query": "", "minTrophies": 1682, "maxTrophies": 1682})"),
            Keys{"c158"});
  // There are 70 clans, but an answer contains at most 50.
  EXPECT_EQ(find(R"({"id": 1, "type": "find_clan", "query": ""})").size(), 50u);
  EXPECT_EQ(find(R"({"id": 1, "type": "get_suggested_clans"})").size(), 50u);
}

TEST_F(RankingTest, BringsAllClansUpToDateInANewWeek) {
  constexpr int clans = 100;
  store->Write("clans", "founded", "by players");
  for (int i = 0; i < clans; i++) {
    Server::ClanState clan{.Key = "c" + std::to_string(100 + i),
                           .Members = {Server::BotKey(unsigned(4 * i + 3), 1, 100)},
                           .LastBotWeek = now / Week};
    Server::WriteClan(*store, clan);
  }
  // Counts the clans whose stored overview has risen above 100, the number in the bot keys. The
  // result of the query is text, hence the conversions below.
  auto better = [&] {
    return store->Query("SELECT count(*) FROM things WHERE kind = 'clan overview' AND text->>'$.trophies' > 100")[0][0];
  };
  now += Week;
  Server::UpdateNextClans(*store, *data, now);
  EXPECT_LT(std::stoi(better()), clans);  // Each call updates only a few clans.
  // One updated clan per call is enough to finish, provided that no clan is left out in favor of
  // others.
  for (int i = 0; i < clans; i++) Server::UpdateNextClans(*store, *data, now);
  EXPECT_EQ(better(), std::to_string(clans));
}
