#include "server/match_relay.h"

#include <gtest/gtest.h>

#include <sstream>

#include "engine/system/clock.h"

// Who has won a real-time match, when the server hears only what the two devices say.

namespace {

using Api = App::Net::PvpServer::Api::PvpServerAction;

struct Phone : Server::Caller {
  void Say(std::string) override {}
  void HangUp() override {}
  void Tell(Api::ActionType type, Json payload = {}) { Heard(Api{type, std::move(payload)}.Serialize()); }
};

// "a won" and "b lost" are what they say about the end, "a plays" is a card, "b leaves" the end of the line, and "7 s"
// pass while the lines that are left stand.
std::string WinnerOf(const std::string& story) {
  Engine::Clock::RunByHand(0);
  Server::MatchRelay relay;
  std::string winner = "nobody";
  relay.Won = [&](const std::string& key, const std::string&, const std::string&) { winner = key; };
  std::map<std::string, Phone> phones;
  for (const char* key : {"a", "b"}) {
    Server::MatchRelay::Player player{.Key = key};
    player.Info.Key = std::string("p/") + key;
    player.Costs.Set("card", 3);
    EXPECT_TRUE(relay.TakeCall(relay.Invite(player, "arena", {}), phones[key]));
  }
  for (auto& [key, phone] : phones) phone.Tell(Api::ActionType::Ready);
  Engine::Clock::Advance(60);
  std::istringstream words(story);
  for (std::string who, what; words >> who >> what;) {
    if (what == "s") {
      for (int second = 0; second < std::stoi(who); second++) {
        Engine::Clock::Advance(1);
        for (auto& [key, phone] : phones) {
          if (phone.Heard) phone.Tell(Api::ActionType::Ping);
        }
      }
      continue;
    }
    Engine::Clock::Advance(0.01);
    Phone& phone = phones[who];
    if (what == "leaves") {
      phone.Heard = nullptr;
      phone.Left();
    } else if (what == "plays") {
      phone.Tell(Api::ActionType::UseCard,
                 Json::Object({{"cardId", "card"}, {"position", 0}, {"usePosition", false}, {"isEffect", false}}));
    } else {
      phone.Tell(Api::ActionType::Finish, Json::Object({{"winner", what == "won"}}));
    }
  }
  Engine::Clock::RunByItself();
  return winner;
}

}  // namespace

TEST(Relay, HonestPlayersKeepTheirVictories) {
  const std::pair<const char*, const char*> stories[] = {
      {"a won b lost", "a"},
      {"b lost a won", "a"},
      {"a leaves", "b"},
      // The other's phone freezes at the end: a call comes in.
      {"a won 6 s a leaves 15 s", "a"},
      {"a won 6 s a leaves 3 s b lost", "a"},
      {"a won 6 s a leaves b leaves", "a"},
      {"b lost 6 s", "a"},
      {"a leaves b lost", "b"},
      // A changed game says nothing, or something else much later.
      {"a won 21 s", "a"},
      {"a won 6 s b won", "a"},
      // It tells the end while the other still fights.
      {"a won b plays 6 s b won", "b"},
      {"a won a leaves 8 s b plays 1 s", "b"},
      {"a won 15 s", "nobody"},
      {"a won b won", "nobody"},
  };
  for (auto [story, winner] : stories) EXPECT_EQ(WinnerOf(story), winner) << story;
}
