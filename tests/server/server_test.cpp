#include "server/game_server.h"

#include "game.h"

// The game against its own server.

namespace {

struct ServerTest : testing::Test {
  Folder folder;
  Server::Settings settings{.Port = 0, .Data = folder.Path / "server.db", .World = SOURCE_DIR "/tests/server/world.json"};
  std::unique_ptr<Running<Server::GameServer>> server;
  std::filesystem::path device = folder.Path / "device";

  ServerTest() { Restart(); }
  void Restart() {
    server.reset();
    server = std::make_unique<Running<Server::GameServer>>(settings);
    server->Start();
  }
  std::string Fault(const std::string& fault) {
    Engine::Http http;
    auto call = http.Start({.Url = server->Url() + "/fault?" + fault});
    while (!call->IsDone) http.Update();
    return call->Body;
  }
};

}  // namespace

TEST_F(ServerTest, RemembersThePlayer) {
  std::string id;
  {
    Game game(device, server->Url());
    ASSERT_TRUE(game.SignIn());
    EXPECT_EQ(game.Profile().SoftCurrency, 500);
    id = game.Profile().Id;
    int done = 0;
    game.Session->Actions.BuyCoins(1000, [&](auto&) { done++; });
    game.Session->Actions.LevelUpUnit("u1", [&](auto& response) { done += response.XpGained == 12; });
    EXPECT_TRUE(game.Until([&] { return done == 2; }));
    EXPECT_EQ(game.Profile().SoftCurrency, 1495);
    EXPECT_EQ(game.Profile().Cards.OwnedCards["u1"].Level, 2);
    EXPECT_EQ(game.Profile().Level, 2);
  }
  Restart();
  Game game(device, server->Url());
  ASSERT_TRUE(game.SignIn());
  EXPECT_EQ(game.Profile().Id, id);
  EXPECT_EQ(game.Profile().SoftCurrency, 1495);
}

// The reply is lost in some way after the server did what was asked for: it may not do it again.
TEST_F(ServerTest, ChargesOnceWhateverHappensToTheReply) {
  Game game(device, server->Url());
  ASSERT_TRUE(game.SignIn());
  int coins = 500;
  for (const char* fault : {"do=html", "do=cut", "do=hangup", "do=strip&with=property.soft"}) {
    SCOPED_TRACE(fault);
    Fault(std::string(fault) + "&action=buy_coins");
    int done = 0;
    game.Session->Actions.BuyCoins(1000, [&](auto&) { done++; });
    ASSERT_TRUE(game.Until([&] { return !game.Boxes.empty(); }));
    EXPECT_EQ(game.Boxes.size(), 1u);
    game.Confirm();
    EXPECT_TRUE(game.Until([&] { return done == 1; }));
    EXPECT_EQ(game.Profile().SoftCurrency, coins += 1000);
  }
}

TEST_F(ServerTest, ABatchOfAKilledGameIsDoneOnce) {
  {
    Game game(device, server->Url());
    ASSERT_TRUE(game.SignIn());
    Fault("do=silence&action=buy_coins");
    game.Session->Actions.BuyCoins(1000, {});
    for (int i = 0; i < 100; i++) game.Frame();
    EXPECT_TRUE(game.Session->Store.ReadLastRequest().has_value());
  }
  Game game(device, server->Url());
  ASSERT_TRUE(game.SignIn());
  EXPECT_EQ(game.Profile().SoftCurrency, 1500);
  EXPECT_FALSE(game.Session->Store.ReadLastRequest().has_value());
}

TEST_F(ServerTest, AnswersEveryAction) {
  Game game(device, server->Url());
  ASSERT_TRUE(game.SignIn());
  int refused = 0;
  game.Session->OnNetError.Add([&](const Net::NetError& error) {
    ADD_FAILURE() << error.Message;
    refused++;
  });
  // None may be unreadable; what makes no sense may be refused.
  for (const char* name : {"get_pvp_candidate", "find_clan", "get_suggested_clans", "get_clan_info", "get_clan_chat", "get_leaderboard", "check_agreement",
                           "register_for_notifications", "friend_invite", "find_facebook_friends", "offerwall_sync", "get_event_candidate"}) {
    const Net::ActionType* type = Net::ActionType::Find(name);
    int done = 0;
    game.Session->Queue->AcceptRequest({.Type = type, .Request = type->MakeRequest(), .Handler = [&](const Net::ActionResponse& response) {
                                          EXPECT_EQ(response.Message, "") << name;
                                          done++;
                                        }}, false);
    EXPECT_TRUE(game.Until([&] { return done == 1 || refused > 0; })) << name;
  }
  EXPECT_EQ(refused, 0);
}
