// Tests real-time matches, in which two devices simulate the same battle.
#include <gtest/gtest.h>

#include <deque>

#include "battle/sim/match_connection.h"
#include "play.h"

namespace {

// A simplified battle server, which adds timestamps to the players' actions and sends them to both.
struct Relay {
  // The end of the connection that belongs to one device. It notes each action, but only cards and
  // taunts are put into the shared queue; others, such as Finish, just remain in the list for the
  // tests to check.
  struct PlayerConnection : IMatchConnection {
    void Perform(Actions action, Json payload) override {
      sent.push_back(action);
      last = payload;
      if (action != Actions::UseCard && action != Actions::Taunt) return;
      // Both devices receive the same payload, so "enemy" doesn't depend on who reads it: it is
      // true for the right player on either device.
      payload.Set("enemy", isRight);
      // The timestamp is taken when the action is performed, not when it is delivered. A test that
      // wants another time has to set eventTime before the card is used.
      payload.Set("time", relay->eventTime);
      relay->pending.emplace_back(action == Actions::Taunt ? Events::Taunt : Events::UsedCard, payload);
    }
    Relay* relay = nullptr;
    bool isRight = false;
    std::vector<Actions> sent;
    Json last;
  };

  explicit Relay(const std::string& changes = "{}") : Relay(MakeScenario(changes)) {}
  // Creates one battle per device from the same scenario, with the right player as the local one
  // on the second device. The connections point back to this object, and the battles use the
  // connections, so a Relay has to stay where it was created.
  explicit Relay(Scenario scenario) {
    scenario.Mode = BattleModes::Sync;
    for (size_t i : {0, 1}) {
      connections[i].relay = this;
      connections[i].isRight = i == 1;
      players[i] = std::make_unique<ScenarioBattle>(scenario, &connections[i], i == 1);
      players[i]->Start();
    }
  }
  // Sends each event to both devices before the next one, so they receive all events in the same
  // order. Nothing is delivered until a test calls this, which is how the tests imitate a slow
  // server.
  void Deliver() {
    for (; !pending.empty(); pending.pop_front()) {
      for (PlayerConnection& connection : connections)
        connection.OnEvent(pending.front().first, pending.front().second);
    }
  }
  // Passes each device the time it still lacks as one single frame, so devices that have already
  // advanced by different amounts meet again at the same time.
  void StepTo(int time) {
    for (auto& player : players) player->Logic->Update(time - player->Logic->RealTime);
  }
  BattleLogic& Player(size_t index) { return *players[index]->Logic; }
  BattleUiButtonModel& Card(size_t player) {
    return *Player(player).GetBattleModel(Player(player).LocalPlayerId())->UnitButtons()[0];
  }

  int eventTime = 990;
  std::deque<std::pair<IMatchConnection::Events, Json>> pending;
  // Declared before the players, so that the connections are destroyed after the battles that use
  // them.
  PlayerConnection connections[2];
  std::unique_ptr<ScenarioBattle> players[2];
};

}  // namespace

TEST(Match, BothDevicesSeeTheSameBattle) {
  Relay match;
  match.Card(1).Use();
  match.Deliver();
  // The card is stamped with 990 and arrives before the battle has begun to run, so both devices
  // have to hold it back until the step at 1023.
  match.StepTo(20000);

  Lines log = Log(match.Player(0));
  EXPECT_EQ(log, Log(match.Player(1)));
  const Lines expected = {"0/0 PlayerSpawn 0 left -12 100",       "0/0 PlayerSpawn 2 right 12 100",
                          "1023/30 UnitSpawn 5 right 11.9 T",     "1023/30 CardUsed 3 right 0 T",
                          "13563/410 HealthDamage 0 left -12 25", "14883/450 HealthDamage 0 left -12 25",
                          "16203/490 HealthDamage 0 left -12 25", "17523/530 HealthDamage 0 left -12 25",
                          "17523/530 PlayerDeath 0 left -12"};
  EXPECT_EQ(log, expected);
  EXPECT_EQ(match.players[0]->Outcome().substr(0, 4), "loss");
  EXPECT_EQ(match.players[1]->Outcome().substr(0, 7), "victory");
  using enum IMatchConnection::Actions;
  EXPECT_EQ(match.connections[0].sent, (std::vector{Finish, SendRecord}));
  // Only the device that used the card sends UseCard, but both report the end and their record.
  EXPECT_EQ(match.connections[1].sent, (std::vector{UseCard, Finish, SendRecord}));
  EXPECT_EQ(match.connections[1].last["record"]["Record"]["Events"].Size(), log.size());
}

// Both devices have to create the cards with the perks that their owner has equipped.
TEST(Match, EquippedPerksApplyOnBothDevices) {
  Relay match(R"({"right": {"cards": [{"id": "T", "perks": ["Quick"]}]}, "changes": {"Perks": {"Quick": {}}}})");
  match.Card(1).Use();
  match.Deliver();
  match.StepTo(20000);
  EXPECT_EQ(Log(match.Player(0)), Log(match.Player(1)));
  // Without the perk, the same attack ends at 17523. The earlier end shows that the perk has an
  // effect, which equal logs alone wouldn't prove.
  EXPECT_EQ(Log(match.Player(0)).back().substr(0, 5), "15048");
}

// Both players play whatever they can, and their devices have different frame times.
TEST(Match, LongBattleIsIdenticalOnBothDevices) {
  Scenario war = Scenario::Load(SOURCE_DIR "/tests/battle/scenario/war.json");
  war.Autoplay = false;
  Relay match(war);
  size_t longest = 0;
  // The upper limit of 300 seconds ends the loop even if nobody wins.
  for (int time = 400; !match.Player(0).GameOver && time < 300000; time += 400) {
    for (size_t i : {0, 1}) {
      for (BattleUiButtonModel* card : match.Player(i).GetBattleModel(match.Player(i).LocalPlayerId())->UnitButtons()) {
        if (card->Available()) card->Use();
      }
    }
    match.eventTime = time - 100;
    match.Deliver();
    // The second device gets its time in two frames of 150 and 250 ms, the first one in a single
    // frame of 400 ms.
    match.players[1]->Logic->Update(150);
    match.StepTo(time);
    longest = std::max(longest, Log(match.Player(0)).size());
  }
  EXPECT_GT(longest, 100U);
  EXPECT_EQ(Log(match.Player(0)), Log(match.Player(1)));
  // Compares two conditions: the right player has won exactly if the left one has lost. Any other
  // result has to be neither on both devices.
  EXPECT_EQ(match.players[0]->Outcome().substr(0, 4) == "loss", match.players[1]->Outcome().substr(0, 7) == "victory");
}

TEST(Match, CardIsPlayedOnlyAfterServerConfirms) {
  Relay match;
  match.StepTo(330);
  match.Card(0).Use();
  match.StepTo(660);
  BattleLogic& own = match.Player(0);
  EXPECT_FALSE(match.Card(0).Available());
  // Until the server answers, the card is only locked. Its cost isn't taken yet, and the log
  // contains nothing but the two summoners.
  EXPECT_EQ(own.GetBattleModel(own.PlayerId)->Energy().CurrentCharge, 10);
  EXPECT_EQ(Log(own).size(), 2U);
  match.Deliver();
  match.StepTo(1023);
  EXPECT_EQ(Log(own)[2], "1023/30 UnitSpawn 5 left -11.9 T");
  // The card was played at 1000 ms, so the energy has recharged for 23 ms since then.
  EXPECT_FLOAT_EQ(own.GetBattleModel(own.PlayerId)->Energy().CurrentCharge, 7.023F);
  EXPECT_FALSE(match.Card(0).Lock);
}

// If the energy weren't reserved, the player with the slower connection could play more cards.
TEST(Match, PendingCardsReserveEnergy) {
  // Each card costs 6 of 10 energy, so either can be played alone, but not both. The second one
  // has to be blocked by the first use, before the server has confirmed anything.
  Relay match(R"({"left": {"cards": [{"id": "T"}, {"id": "T"}]}, "changes": {"Minions": {"T": {"EnergyCost": 6}}}})");
  BattleLogic& own = match.Player(0);
  const auto& cards = own.GetBattleModel(own.PlayerId)->UnitButtons();
  EXPECT_TRUE(cards[1]->Available());
  cards[0]->Use();
  EXPECT_FALSE(cards[1]->Available());
  // The server rejects a use by sending it back without a card ID.
  match.connections[0].OnEvent(IMatchConnection::Events::UsedCard, Json::Object({{"enemy", false}, {"cardId", ""}}));
  match.StepTo(33);
  // After the rejection, the lock and the reserved energy are both released, so each card can be
  // played again.
  EXPECT_TRUE(cards[0]->Available());
  EXPECT_TRUE(cards[1]->Available());
}

TEST(Match, ReportsLateAndRejectsInvalidEvents) {
  Relay match;
  BattleLogic& own = match.Player(0);
  std::string received;
  own.Events.OnCanceled.Add([&](const std::string& why) { received += why + " "; });
  own.Events.OnTaunt.Add(
      [&](int summoner, const std::string& taunt) { received += std::to_string(summoner) + taunt + " "; });
  match.StepTo(1023);
  own.PlayerTaunt("boo");
  // The taunt is stamped with 990, but the device is already at 1023. It reports the delay at once
  // and still carries out the taunt, in the next step.
  match.Deliver();
  EXPECT_EQ(received, "STR_PVP_NETWORK_ISSUE ");
  match.StepTo(1056);
  EXPECT_EQ(received, "STR_PVP_NETWORK_ISSUE 0boo ");

  match.Card(0).Use();
  match.connections[0].OnEvent(IMatchConnection::Events::UsedCard,
                               Json::Object({{"enemy", false}, {"cardId", "unheard of"}}));
  match.connections[0].OnEvent(
      IMatchConnection::Events::UsedCard,  // The card isn't a spell.
      Json::Object({{"enemy", false}, {"cardId", "T"}, {"usePosition", true}, {"isEffect", true}}));
  match.connections[0].OnEvent(
      IMatchConnection::Events::UsedCard,  // The position is right in front of the other summoner.
      Json::Object({{"enemy", false}, {"cardId", "T"}, {"usePosition", true}, {"position", 11}}));
  match.StepTo(1089);
  // None of the three events plays a card, so the log doesn't grow, but the card that was waiting
  // for an answer is released.
  EXPECT_TRUE(match.Card(0).Available());
  EXPECT_EQ(Log(own).size(), 2U);
  // A value of the wrong type is treated differently from an impossible move: text in place of a
  // number throws instead of being ignored.
  EXPECT_THROW(match.connections[0].OnEvent(IMatchConnection::Events::UsedCard, Json::Object({{"position", "here"}})),
               JsonError);
}
