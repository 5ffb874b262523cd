#include "server/match_relay.h"

#include <gtest/gtest.h>

#include <sstream>

#include "engine/system/clock.h"

// Tests how the server runs real-time matches.

namespace {

using Api = App::Net::PvpServer::Api::PvpServerAction;
using App::Battle::MatchResult;

struct Phone : Server::Connection {
  std::string LastMessage;  // The last message from the server.
  void SendText(std::string text) override { LastMessage = std::move(text); }
  void Close() override {}
  void Send(Api::ActionType type, Json payload = {}) { OnMessage(Api{type, std::move(payload)}.Serialize()); }
  void Play() {
    Send(Api::ActionType::UseCard,
         Json::Object({{"cardId", "card"}, {"position", 0}, {"usePosition", false}, {"isEffect", false}}));
  }
  void Leave() {
    OnMessage = nullptr;
    OnDisconnect();
  }
};

// Two devices whose players are connected for a match.
struct TestMatch {
  Server::MatchRelay Relay;
  std::map<std::string, Phone> Phones;

  TestMatch() {
    Engine::Clock::UseManualTime(0);
    for (const char* key : {"a", "b"}) {
      Server::MatchRelay::Player player{.Key = key};
      player.Info.Key = std::string("p/") + key;
      player.Costs.Set("card", 3);
      EXPECT_TRUE(Relay.AcceptConnection(Relay.Invite(player, "arena", {}), Phones[key]));
    }
  }
  ~TestMatch() { Engine::Clock::UseSystemTime(); }
  void StartMatch() {
    for (auto& [key, phone] : Phones) phone.Send(Api::ActionType::Ready);
  }
  void Ping() {
    for (auto& [key, phone] : Phones) {
      if (phone.OnMessage) phone.Send(Api::ActionType::Ping);
    }
  }
};

// Simulates a match and returns the winner. In `story`, "a won" and "b lost" are results that the players report, "a
// plays" means that player a plays a card, "b leaves" that player b disconnects, and "7 s" that seven seconds pass.
// Players who haven't left stay connected during that time. `replay` is the result of the server's replay, or empty if
// it can't replay the match.
std::string WinnerOf(const std::string& story, std::optional<MatchResult> replay = {}) {
  TestMatch match;
  match.Relay.Replay = [&](const auto&) { return replay; };
  std::string winner = "nobody";
  match.Relay.OnWon = [&](const std::string& key, const std::string&, const std::string&) { winner = key; };
  match.StartMatch();
  Engine::Clock::Advance(60);
  std::istringstream words(story);
  for (std::string who, what; words >> who >> what;) {
    if (what == "s") {
      for (int second = 0; second < std::stoi(who); second++) {
        Engine::Clock::Advance(1);
        match.Ping();
      }
      continue;
    }
    Engine::Clock::Advance(0.01);
    Phone& phone = match.Phones[who];
    if (what == "leaves") phone.Leave();
    else if (what == "plays") phone.Play();
    else phone.Send(Api::ActionType::Finish, Json::Object({{"winner", what == "won"}}));
  }
  return winner;
}

}  // namespace

TEST(Relay, HonestPlayersKeepTheirVictories) {
  const std::pair<const char*, const char*> stories[] = {
      {"a won b lost", "a"},
      {"b lost a won", "a"},
      {"a leaves 1 s", "b"},
      // A phone freezes at the end, for example because of a call.
      {"a won 6 s a leaves 15 s", "a"},
      {"a won 6 s a leaves 3 s b lost", "a"},
      {"a won 6 s a leaves b leaves", "a"},
      {"b lost 6 s", "a"},
      {"a leaves 1 s b lost", "b"},
      // Both connections are lost.
      {"a leaves b leaves", "nobody"},
      // A modified game reports nothing, or reports something else much later.
      {"a won 21 s", "a"},
      {"a won 21 s b won", "a"},
      // Either one player reports the end while the other one is still fighting, or the other one has lost, but doesn't
      // report it and keeps playing cards until the winner has left. The server can't distinguish these cases.
      {"a won b plays 21 s b won", "nobody"},
      {"a won b plays a leaves 8 s b plays 1 s", "nobody"},
      {"a won 15 s", "nobody"},
      {"a won b won", "nobody"},
      {"a won 15 s b won", "nobody"},
      {"a won b plays 15 s b won", "nobody"},
  };
  for (auto [story, winner] : stories) EXPECT_EQ(WinnerOf(story), winner) << story;
}

TEST(Relay, ReplayDecidesDisputedMatches) {
  const std::tuple<const char*, MatchResult, const char*> stories[] = {
      {"a won", MatchResult::LeftWon, "a"},
      {"a won", MatchResult::RightWon, "b"},
      {"b won 1 s a won", MatchResult::LeftWon, "a"},
      {"a won b won", MatchResult::Draw, "nobody"},
      // A false claim in the middle of the match has no effect, but leaving it still has.
      {"a won b plays 40 s", MatchResult::Undecided, "nobody"},
      {"a won 1 s a leaves 1 s", MatchResult::Undecided, "b"},
      {"a won 1 s b leaves 1 s", MatchResult::Undecided, "a"},
      // The player in the right seat concedes.
      {"a won b lost", MatchResult::Undecided, "a"},
  };
  for (auto [story, replay, winner] : stories) EXPECT_EQ(WinnerOf(story, replay), winner) << story;
}

TEST(Relay, ReportsOpponentWhoLeftDuringLoading) {
  TestMatch match;
  Phone &a = match.Phones["a"], &b = match.Phones["b"];
  a.Leave();
  b.LastMessage.clear();
  b.Send(Api::ActionType::Ready);
  EXPECT_NE(b.LastMessage.find("Cancelled"), b.LastMessage.npos) << b.LastMessage;
}

// A player who never gets ready delays one opponent by half a minute, but can't immediately delay the next one.
TEST(Relay, CancelsMatchIfOpponentNeverStarts) {
  TestMatch match;
  Phone &a = match.Phones["a"], &b = match.Phones["b"], again;
  auto call = [&](const char* key, Phone& phone) {
    return match.Relay.AcceptConnection(match.Relay.Invite({.Key = key}, "arena", {}), phone);
  };
  b.Send(Api::ActionType::Ready);
  EXPECT_FALSE(call("a", again));
  Engine::Clock::Advance(29);
  b.Send(Api::ActionType::Ping);
  EXPECT_NE(b.LastMessage.find("Pinged"), b.LastMessage.npos) << b.LastMessage;
  Engine::Clock::Advance(2);
  b.Send(Api::ActionType::Ping);
  EXPECT_NE(b.LastMessage.find("Cancelled"), b.LastMessage.npos) << b.LastMessage;
  a.Send(Api::ActionType::Ready);
  EXPECT_FALSE(call("a", again));
  EXPECT_TRUE(call("b", again));
  Engine::Clock::Advance(30);
  EXPECT_TRUE(call("a", again));
}

// A player who leaves while the opponent is still loading can't immediately delay others. But an honest player, for
// example one who got a phone call, can soon try again.
TEST(Relay, LeavingBeforeStartCausesShortCooldown) {
  TestMatch match;
  match.Phones["a"].Send(Api::ActionType::Ready);
  match.Phones["a"].Leave();
  EXPECT_EQ(match.Relay.CooldownReason("a"), "STR_MISSED_LEFT");
  EXPECT_EQ(match.Relay.CooldownReason("b"), "");
  Engine::Clock::Advance(14);
  EXPECT_NE(match.Relay.CooldownReason("a"), "");
  Engine::Clock::Advance(2);
  EXPECT_EQ(match.Relay.CooldownReason("a"), "");
}

// If other matches ended a cooldown, friends could end each other's cooldowns and spoil one match after the other.
TEST(Relay, OtherMatchesDontEndCooldown) {
  TestMatch friends;
  friends.Relay.MinBattleTime = 10'000;
  friends.StartMatch();
  Phone next, friendly;
  auto call = [&](const char* key, Phone& phone) {
    return friends.Relay.AcceptConnection(friends.Relay.Invite({.Key = key}, "other arena", {}), phone);
  };
  EXPECT_TRUE(call("a", next));
  EXPECT_TRUE(call("friend", friendly));
  Engine::Clock::Advance(1);
  friends.Phones["b"].Send(Api::ActionType::Ping);
  auto expectCooldown = [&](const char* after) {
    EXPECT_EQ(friends.Relay.CooldownReason("a"), "STR_MISSED_LEFT") << after;
  };
  expectCooldown("leaving a battle that had just begun");
  next.Send(Api::ActionType::Ready);
  expectCooldown("being ready elsewhere");
  friendly.Leave();
  expectCooldown("a friend has left them");
}

// If players stayed in their previous match, a script that keeps reconnecting without playing could become everybody's
// opponent.
TEST(Relay, NewConnectionLeavesPreviousMatch) {
  TestMatch match;
  std::string winner;
  match.Relay.OnWon = [&](const std::string& key, const std::string&, const std::string&) { winner = key; };
  match.StartMatch();
  Phone again, other;
  auto call = [&](const char* key, Phone& phone) {
    return match.Relay.AcceptConnection(match.Relay.Invite({.Key = key}, "arena", {}), phone);
  };
  Engine::Clock::Advance(60);
  EXPECT_TRUE(call("a", again));
  EXPECT_FALSE(match.Phones["a"].OnMessage);
  Engine::Clock::Advance(1);
  match.Ping();
  EXPECT_EQ(winner, "b");

  EXPECT_TRUE(call("b", other));
  EXPECT_NE(again.LastMessage.find("Filled"), again.LastMessage.npos) << again.LastMessage;
  again.Send(Api::ActionType::Ready);
  EXPECT_FALSE(call("a", match.Phones["a"]));  // The match hasn't started yet.
  EXPECT_EQ(match.Relay.CooldownReason("a"), "STR_MISSED_LEFT");
  EXPECT_NE(other.LastMessage.find("Cancelled"), other.LastMessage.npos) << other.LastMessage;
  EXPECT_EQ(match.Relay.CooldownReason("b"), "");
}

// Moves take effect at the same time on both phones. This time is late enough for the slower connection, and preserves
// the order of the moves.
TEST(Relay, DelaysMovesForUnevenConnections) {
  TestMatch match;
  match.Relay.InitialEnergy = 7;
  match.Relay.EnergyPerSecond = 0;
  match.StartMatch();
  match.Ping();
  Phone &a = match.Phones["a"], &b = match.Phones["b"];
  auto time = [](const Phone& phone) { return Json::Parse(phone.LastMessage)["param"]["time"].Int(); };
  Engine::Clock::Advance(1);
  match.Ping();
  a.Play();
  EXPECT_EQ(time(a), 1300);
  EXPECT_EQ(a.LastMessage, b.LastMessage);
  Engine::Clock::Advance(1.4);
  match.Ping();
  a.Play();
  EXPECT_EQ(time(b), 2400 + 300 + 400);
  Engine::Clock::Advance(10);  // Moves are never delayed by more than a second.
  b.Play();
  EXPECT_EQ(time(a), 12400 + 1000);

  // If there isn't enough energy for a card, only the player who has played it is notified, and gets it back.
  std::string before = b.LastMessage;
  a.Play();
  EXPECT_EQ(Json::Parse(a.LastMessage)["param"]["cardId"].Text(), "");
  EXPECT_EQ(time(a), 12400 + 1000);
  EXPECT_EQ(b.LastMessage, before);
}

// After a late ping, moves are delayed for a while, but not until the end of the match.
TEST(Relay, DelayRecoversAfterHiccup) {
  TestMatch match;
  match.StartMatch();
  match.Ping();
  auto measureDelay = [&](int seconds) {
    for (int second = 0; second < seconds; second++) {
      Engine::Clock::Advance(1);
      match.Ping();
    }
    int64_t now = int64_t(Engine::Clock::RealSeconds() * 1000);
    match.Phones["a"].Play();
    return Json::Parse(match.Phones["b"].LastMessage)["param"]["time"].Int() - now;
  };
  EXPECT_EQ(measureDelay(1), 300);
  Engine::Clock::Advance(1);
  EXPECT_EQ(measureDelay(1), 1000);
  EXPECT_EQ(measureDelay(29), 1000);
  EXPECT_LT(measureDelay(20), 320);
}
