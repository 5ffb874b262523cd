/*
 * Plays online matches from sign-in to result, with two complete games connected to a running
 * server. Each player requests a match, connects to the address in the response and keeps the
 * latest state that the server sends. Once both have reported that they are ready and the match
 * has started, each can run its own battle, which exchanges cards with the other through the
 * server. Everything on the players' side is asynchronous and advances only while Play calls their
 * frames, so the tests start an action and then wait in Play for its effect.
 */
#include "battle/online/match_connection.h"

#include <gtest/gtest.h>

#include <chrono>
#include <regex>

#include "../../server/running.h"
#include "base/files.h"
#include "battle/scenario/scenario.h"
#include "server/game_server.h"

using namespace App::Battle;
using Net::PvpServer::Api::PvpServerAction;
using Net::PvpServer::Api::PvpServerEvent;
using SyncPvpBattle = Net::PvpServer::Data::SyncPvpBattle;
using State = SyncPvpBattle::BattleState;

namespace {

// One of the two players, who signs in, finds the match and plays it.
struct Player {
  Game game;
  // Replaced by each BattleUpdated event, and empty until the first one.
  std::optional<SyncPvpBattle> match;
  bool isSecond = false;
  // The battle keeps a plain pointer to the link. Members are destroyed in reverse order, so the
  // link has to be declared before the battle.
  std::unique_ptr<MatchConnection> link;
  std::unique_ptr<ScenarioBattle> battle;
  std::chrono::steady_clock::time_point start;
  std::string received;

  Player(const std::filesystem::path& device, const std::string& url) : game(device, url) {
    EXPECT_TRUE(game.SignIn());
  }

  // Returns before anything has happened: the response, the connection and the updates arrive in
  // later frames. The callbacks refer to this player, so it must stay at the same address.
  void FindMatch() {
    auto& connection = game.Session->PvpServerConnection;
    game.Session->Actions.Battles->StartSyncPvpMission(
        "arena", [&](const Net::Api::StartSyncPvpMissionResponse& response) {
          connection.Connect(response.BattleUrl, [&](const PvpServerEvent&) {
            connection.SetHandler(Net::PvpServerConnection::EventType::BattleUpdated, [&](const PvpServerEvent& event) {
              match.emplace(event);
              // Player2 is missing while the match is open. The first player sees a different key
              // there than the second player's own, so the comparison holds only for the second
              // player.
              isSecond = match->Player2 && match->Player2->Key == game.Session->UserKey();
            });
          });
        });
  }
  bool Is(State state) { return match && match->State == state; }

  void StartBattle(Scenario scenario) {
    // Each device plays only its own side's commands and has to learn the other's from the server.
    // For the first player isSecond is false, so commands of the Right side are erased; for the
    // second, those of the Left. The scenario is a copy, so the caller can pass the same one to
    // both.
    std::erase_if(scenario.Commands, [&](auto& command) { return (command.Side == ScenarioSides::Right) != isSecond; });
    // Both devices need the same seed to calculate the same battle.
    scenario.Seed = match->Seed;
    link = std::make_unique<MatchConnection>(game.Session->PvpServerConnection);
    // Logs one line per event, its number followed by its payload, so that a test can compare what
    // both devices received and in which order.
    link->OnEvent.Add([this](IMatchConnection::Events event, JsonView payload) {
      received += std::to_string(int(event)) + payload.Write() + "\n";
    });
    battle = std::make_unique<ScenarioBattle>(scenario, link.get(), isSecond);
    battle->Start();
    start = std::chrono::steady_clock::now();
  }
  void Frame() {
    game.Frame();
    if (!battle) return;
    auto now = std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::steady_clock::now() - start).count();
    while (!battle->IsOver() && battle->Logic->RealTime < now) battle->PlayFrame();
  }
};

// Runs both players in turn on this thread until the condition holds or 20 seconds have passed.
// The condition is checked once more at the end, so it also counts if the last frame fulfilled it.
template <class Test>
bool Play(Player& a, Player& b, Test test) {
  auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
  while (!test() && std::chrono::steady_clock::now() < end) {
    a.Frame();
    b.Frame();
  }
  return test();
}

struct MatchTest : testing::Test {
  // Declared before the server, because the world file is written into it while the server's
  // settings are built, and so that it outlives the server.
  Folder folder;
  // Port 0 lets the system pick a free port, so the tests ask the server for its URL.
  Running<Server::GameServer> server{
      Server::Settings{.Port = 0, .Data = folder.Path / "server.db", .World = WorldWithCardT(), .Tools = "on"}};
  Player* first = nullptr;
  Player* second = nullptr;

  MatchTest() { server.Start(); }
  std::string WorldWithCardT() {  // The cards T and Meteor1 replace two cards that all players have.
    std::string world = IOUtils::LoadText(SOURCE_DIR "/tests/server/world.json");
    // The quotes are part of the pattern, so a longer id that merely begins with u1 isn't changed.
    world = std::regex_replace(world, std::regex(R"("u1")"), R"("T")");
    IOUtils::Save(std::regex_replace(world, std::regex(R"("u2")"), R"("Meteor1")"), folder.Path / "world.json");
    return folder.Path / "world.json";
  }
  void Meet(Player& a, Player& b) {
    a.FindMatch();
    ASSERT_TRUE(Play(a, b, [&] { return a.Is(State::Open); }));
    // The second player searches only once the first one's match is open, which fixes who is first
    // and who is second.
    b.FindMatch();
    ASSERT_TRUE(Play(a, b, [&] { return a.Is(State::Filled) && b.Is(State::Filled); }));
    EXPECT_FALSE(a.isSecond);
    EXPECT_TRUE(b.isSecond);
    for (Player* player : {&a, &b})
      player->game.Session->PvpServerConnection.Perform({PvpServerAction::ActionType::Ready});
    ASSERT_TRUE(Play(a, b, [&] { return a.Is(State::Started) && b.Is(State::Started); }));
  }
};

}  // namespace

TEST_F(MatchTest, BothPlayersSeeTheSameBattle) {
  Player a(folder.Path / "a", server.Url()), b(folder.Path / "b", server.Url());
  Meet(a, b);
  EXPECT_EQ(a.match->Seed, b.match->Seed);
  EXPECT_EQ(a.match->Player2->Id, b.game.Profile().Id);
  EXPECT_NE(a.match->Player2->Key, b.game.Session->UserKey());  // Players don't learn each other's keys.

  Scenario scenario = Scenario::Load(SOURCE_DIR "/tests/battle/scenario/alone.json");
  scenario.Mode = BattleModes::Sync;
  scenario.Length = 6;
  scenario.Frames = {1};
  scenario.Left.Health = scenario.Right.Health = 40;
  // Only the second player has a command, so the first one plays no card and loses.
  scenario.Commands = {{.Time = 300, .Side = ScenarioSides::Right, .Card = "T"}};
  a.StartBattle(scenario);
  b.StartBattle(scenario);
  ASSERT_TRUE(Play(a, b, [&] {
    return a.battle->IsOver() && b.battle->IsOver() && a.Is(State::Finished) && b.Is(State::Finished);
  }));
  EXPECT_TRUE(a.battle->Outcome().starts_with("loss")) << a.battle->Outcome();
  EXPECT_TRUE(b.battle->Outcome().starts_with("victory")) << b.battle->Outcome();
  // The first player knows the opponent only by the key in Player2, so the winner is compared with
  // that and not with the second player's real key.
  EXPECT_EQ(a.match->Winner, a.match->Player2->Key);

  Json recordA = WriteRecord<MissionRecordData>(a.battle->Logic->Recording.Record);
  Json recordB = WriteRecord<MissionRecordData>(b.battle->Logic->Recording.Record);
  // Makes sure that the comparison of the records isn't between two nearly empty ones.
  EXPECT_GT(recordA["Events"].Size(), 5u);
  EXPECT_EQ(recordA.Write(), recordB.Write());
  EXPECT_EQ(a.received, b.received);
  // Likewise, equal logs prove little if they are empty: a card must really have come through the
  // server.
  EXPECT_NE(a.received.find(R"("enemy":true)"), a.received.npos) << a.received;

  int refreshed = 0;
  for (Player* player : {&a, &b}) player->game.Session->Actions.Accounts->Refresh([&](auto&) { refreshed++; });
  // Trophies and progress are read from the profiles, so both refreshes have to be complete before
  // the checks.
  ASSERT_TRUE(Play(a, b, [&] { return refreshed == 2; }));
  EXPECT_EQ(b.game.Profile().Trophies["arena"], 30);
  EXPECT_EQ(b.game.Profile().Progress.PvpBattlesWon, 1);
  EXPECT_EQ(a.game.Profile().Progress.PvpBattlesWon, 0);
}

// Both summoners would die at the same moment. Both devices have to agree on who dies first.
TEST_F(MatchTest, DoubleKnockoutHasOneWinner) {
  Player a(folder.Path / "a", server.Url()), b(folder.Path / "b", server.Url());
  Meet(a, b);
  Scenario scenario = Scenario::Load(SOURCE_DIR "/tests/battle/scenario/alone.json");
  scenario.Mode = BattleModes::Sync;
  scenario.Frames = {1};
  scenario.Left = scenario.Right = {.Health = 1, .Cards = {{.Id = "Meteor1"}}};
  // The spell takes over the data of the minion T; only its id and type are replaced.
  Json spell(Json::Parse(IOUtils::LoadText(SOURCE_DIR "/tests/battle/scenario/world.json"))["Minions"]["T"]);
  spell.Merge(Json::Object({{"Id", "Meteor1"}, {"Type", "Spell"}}));
  scenario.Overrides = Json::Parse(R"({"Globals": {"SpellDamageOnPlayers": 1},
                                     "MinionPerks": {"Meteor1": [{"Perk": "Meteor1", "Star": 1}]},
                                     "Spells": {"Meteor1": {"Id": "Meteor1", "Type": "Meteor", "Value": 8, "Area": 2.5}},
                                     "Perks": {"Meteor1": {"Id": "Meteor1"}}})");
  // Set separately because this part is built from loaded data and can't be written into the
  // literal above.
  scenario.Overrides.Set("Minions", Json::Object({{"Meteor1", spell}}));
  // The same time and mirrored positions give neither side an advantage. As each device keeps only
  // its own command, the other meteor reaches it through the server.
  scenario.Commands = {{.Time = 300, .Side = ScenarioSides::Left, .Card = "Meteor1", .Position = 12.0f},
                       {.Time = 300, .Side = ScenarioSides::Right, .Card = "Meteor1", .Position = -12.0f}};
  a.StartBattle(scenario);
  b.StartBattle(scenario);
  ASSERT_TRUE(Play(a, b, [&] { return a.Is(State::Finished) && b.Is(State::Finished); }));
  // The first four letters are enough to tell "loss" from "victory", and leave out the rest of the
  // outcome, which may differ anyway.
  EXPECT_NE(a.battle->Outcome().substr(0, 4), b.battle->Outcome().substr(0, 4));
  bool hasFirstWon = a.battle->Outcome().starts_with("victory");
  // Each player is known by their own key on their own device, so the first player's expected
  // winner is either that key or the one given for Player2.
  EXPECT_EQ(a.match->Winner, hasFirstWon ? a.game.Session->UserKey() : a.match->Player2->Key);
  EXPECT_EQ(WriteRecord<MissionRecordData>(a.battle->Logic->Recording.Record).Write(),
            WriteRecord<MissionRecordData>(b.battle->Logic->Recording.Record).Write());
}

TEST_F(MatchTest, EndsWhenOnePlayerDisconnects) {
  auto a = std::make_unique<Player>(folder.Path / "a", server.Url());
  Player b(folder.Path / "b", server.Url());
  Meet(*a, b);
  Scenario scenario = Scenario::Load(SOURCE_DIR "/tests/battle/scenario/alone.json");
  scenario.Mode = BattleModes::Sync;
  a->StartBattle(scenario);
  bool isNotified = false;
  a->battle->Logic->Events.OnDisconnected.Add([&] { isNotified = true; });
  a->game.Session->PvpServerConnection.Disconnect();
  // Both sides have to notice: the battle of the player who disconnected, and the opponent through
  // the state of the match.
  ASSERT_TRUE(Play(*a, b, [&] { return isNotified && b.Is(State::Cancelled); }));
  b.game.Session->PvpServerConnection.Perform({PvpServerAction::ActionType::UseCard});  // An invalid action.
  // The message box shows that the connection of the remaining player still works after the match
  // was cancelled.
  ASSERT_TRUE(Play(*a, b, [&] { return !b.game.MessageBoxes.empty(); }));

  // Connects again through the same object, which has to close the old connection first.
  b.FindMatch();
  // The last state was Cancelled, so Open can only come from an update about a new match.
  ASSERT_TRUE(Play(*a, b, [&] { return b.Is(State::Open); }));
}

// A manipulated game can send anything. The server only accepts cards of the player's team, and only as many as there
// can be energy for. If one player claims victory and disconnects while the other is still fighting, nobody wins.
TEST_F(MatchTest, RejectsForgedActionsAndResults) {
  Player a(folder.Path / "a", server.Url()), b(folder.Path / "b", server.Url());
  Meet(a, b);
  auto& connection = a.game.Session->PvpServerConnection;
  size_t used = 0, refused = 0;
  constexpr auto card = Net::PvpServerConnection::EventType::UsedCard;
  // Accepted cards are counted at the opponent and refused ones at the sender, where the event has
  // no card id. Together they account for each use once.
  b.game.Session->PvpServerConnection.SetHandler(card, [&](const PvpServerEvent&) { used++; });
  connection.SetHandler(card, [&](const PvpServerEvent& event) { refused += event.Payload["cardId"].Text().empty(); });
  // Sends the action directly, without a battle that would check whether the card can be played.
  auto use = [&](Player& player, const char* card) {
    player.game.Session->PvpServerConnection.Perform(
        {PvpServerAction::ActionType::UseCard,
         Json::Object({{"cardId", card}, {"position", 1.5}, {"usePosition", false}, {"isEffect", false}})});
  };
  use(a, "no such card");
  for (int i = 0; i < 100; i++) use(a, "T");
  ASSERT_TRUE(Play(a, b, [&] { return used + refused == 100; }));  // Each use is either accepted or refused.
  EXPECT_EQ(a.game.MessageBoxes.size(), 1);                        // For the card that isn't in the team.
  EXPECT_GT(used, 0);
  // All 100 uses are sent at once, so there is hardly time for new energy, and most must be
  // refused.
  EXPECT_LT(used, 50);

  connection.Perform({PvpServerAction::ActionType::Finish, Json::Object({{"winner", true}, {"userKey", ""}})});
  bool hasReceivedTaunt = false;  // By then, the server has also handled Finish: actions are handled in order.
  connection.SetHandler(Net::PvpServerConnection::EventType::Taunt,
                        [&](const PvpServerEvent&) { hasReceivedTaunt = true; });
  connection.Perform({PvpServerAction::ActionType::Taunt, Json::Object({{"taunt", "HELLO"}})});
  ASSERT_TRUE(Play(a, b, [&] { return hasReceivedTaunt; }));
  // The claim has been handled by now, so the server has one result and a lost connection, but no
  // result from the second player.
  connection.Disconnect();
  use(b, "T");
  ASSERT_TRUE(Play(a, b, [&] { return b.Is(State::Cancelled); }));
  EXPECT_EQ(b.match->Winner, "");
}
