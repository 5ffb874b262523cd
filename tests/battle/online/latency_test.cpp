// Simulates whole matches over different kinds of connections, with a manual clock. The better connection mustn't
// decide who wins.
#include <gtest/gtest.h>

#include <cmath>
#include <deque>
#include <random>

#include "battle/scenario/scenario.h"
#include "battle/sim/battle_ui_model.h"
#include "battle/sim/match_connection.h"
#include "engine/system/clock.h"
#include "server/match_relay.h"

using namespace App::Battle;
using namespace App::Net::PvpServer;
using Api::PvpServerAction;
using Api::PvpServerEvent;

namespace {

// Rounding to whole milliseconds absorbs the floating-point error of many 0.01 s steps, so the
// time moves in exact steps of 10 and the check for full seconds in Update can use equality.
int64_t Now() { return std::llround(Engine::Clock::RealSeconds() * 1000); }

// Times are in milliseconds. Delays are one-way.
struct ConnectionQuality {
  // The defaults describe the good connection that the opponent gets in each match.
  double Delay = 15;
  double Jitter = 2;         // The average additional delay.
  double StallInterval = 0;  // The average time between stalls, during which nothing arrives for up to 1.2 s.
};

// Only computes arrival times; the messages themselves wait in the queues of Device. The generator
// is held by reference and shared by the whole match, so a copy of this object continues the same
// random sequence.
class SimulatedConnection {
public:
  SimulatedConnection(const ConnectionQuality& quality, std::mt19937& rng) : quality(quality), rng(rng) {}
  // Returns the arrival time of a message that is sent now. Messages never overtake each other.
  int64_t Arrival(bool isUp) {
    // Stalls are worked out only when a message is sent. With nextStall at 5000 and a draw of 300,
    // stallEnd becomes 5500, so a message sent at 5010 with a delay of 60 arrives at 5500 instead
    // of about 5070. The next stall is drawn from the end of this one, so they don't overlap.
    if (quality.StallInterval > 0 && Now() > nextStall) {
      stallEnd = nextStall + 200 + int64_t(rng() % 1000);
      nextStall = stallEnd + int64_t(Random(quality.StallInterval));
    }
    int64_t time = std::max(Now() + int64_t(quality.Delay + Random(quality.Jitter)), stallEnd);
    // Each direction has its own last arrival, so a late upload doesn't hold back downloads. Equal
    // times are possible; the queues then keep the order of sending.
    return last[isUp] = std::max(last[isUp], time);
  }

private:
  // The distribution takes a rate, hence the reciprocal. The mean has to be positive, which is why
  // a StallInterval of 0 is checked before it gets here.
  double Random(double mean) { return std::exponential_distribution(1 / mean)(rng); }
  ConnectionQuality quality;
  std::mt19937& rng;
  int64_t nextStall = 5000, stallEnd = 0, last[2] = {};
};

// One player with their device. The player saves energy, and then plays one card after another.
struct Device : Server::Connection, IMatchConnection {
  Device(const Scenario& scenario, bool isSecond, SimulatedConnection simulated, std::mt19937& rng)
      : Battle(scenario, this, isSecond), simulated(simulated), rng(rng) {
    // Battle is the first member to be initialized, so starting it waits for the constructor body,
    // when the queues that Perform writes to exist.
    Battle.Start();
    Battle.Logic->Events.OnCanceled.Add([this](const std::string&) { HasLeft = true; });
  }
  void SendText(std::string text) override { down.emplace_back(simulated.Arrival(false), std::move(text)); }
  void Close() override {}
  void Perform(Actions action, Json payload) override {
    using enum PvpServerAction::ActionType;
    // Indexed by the value of the action, so the order has to match IMatchConnection::Actions.
    constexpr PvpServerAction::ActionType names[] = {Taunt, Finish, UseCard, SendRecord};
    Send({names[size_t(action)], std::move(payload)});
  }
  void Send(const PvpServerAction& action) { up.emplace_back(simulated.Arrival(true), action.Serialize()); }

  void Update() {
    // The callback is emptied before it runs, so it is called only once although Update goes on
    // being called.
    if (HasLeft && OnDisconnect) std::exchange(OnDisconnect, nullptr)();
    if (HasLeft) return;
    if (Now() % 1000 == 0) Send({PvpServerAction::ActionType::Ping});
    // Arrival times never decrease within a queue, so looking at the front is enough. Messages
    // that are added while one is handled go to the back and leave the reference to the front
    // valid.
    for (; !up.empty() && up.front().first <= Now(); up.pop_front()) OnMessage(up.front().second);
    for (; !down.empty() && down.front().first <= Now(); down.pop_front()) Receive(down.front().second);
    if (start < 0 || HasLeft) return;
    // Passes only the time that the battle is behind: with start at 5800, now at 5850 and RealTime
    // at 40, that is 10. Each device counts from when it received Started itself, so a slow
    // connection also starts later.
    Battle.Logic->Update(int(Now() - start) - Battle.Logic->RealTime);
    PlayCard();
  }
  void Receive(const std::string& text) {
    PvpServerEvent event = PvpServerEvent::Deserialize(text);
    if (event.Type == PvpServerEvent::EventType::UsedCard) OnEvent(Events::UsedCard, event.Payload);
    if (event.Type != PvpServerEvent::EventType::BattleUpdated) return;
    if (Data::SyncPvpBattle(event).State == Data::SyncPvpBattle::BattleState::Started) start = Now();
  }
  void PlayCard() {
    if (Battle.Logic->GameOver || Now() < nextTap) return;
    BattleUiModel& model = *Battle.Logic->GetBattleModel(Battle.Logic->LocalPlayerId());
    if (model.Energy().CurrentCharge < saveUntil) return;
    std::vector<BattleUiButtonModel*> playable;
    for (BattleUiButtonModel* card : model.UnitButtons()) {
      if (card->Available()) playable.push_back(card);
    }
    // When nothing is playable, waits for a charge of 6 to 9. Otherwise the threshold stays 0, and
    // cards follow each other every 250 to 499 ms until none is available.
    saveUntil = playable.empty() ? float(6 + rng() % 4) : 0;
    nextTap = Now() + 250 + int64_t(rng() % 250);
    if (!playable.empty()) playable[rng() % playable.size()]->Use();
  }

  ScenarioBattle Battle;
  bool HasLeft = false;

private:
  SimulatedConnection simulated;
  std::mt19937& rng;
  std::deque<std::pair<int64_t, std::string>> up, down;
  int64_t start = -1, nextTap = 0;
  float saveUntil = 0;
};

// Returns the percentage of matches that a player with this connection wins against one with a good connection. A draw
// counts as half a win.
double GetWinPercentage(const ConnectionQuality& quality) {
  Scenario war = Scenario::Load(SOURCE_DIR "/tests/battle/scenario/war.json");
  war.Mode = BattleModes::Sync;
  war.Autoplay = false;
  // Both sides get the same cards and health, so that the connection is what sets the players
  // apart.
  war.Right = war.Left;
  war.Left.Health = war.Right.Health = 300;
  constexpr int matches = 200;
  double wins = 0;
  for (int i = 0; i < matches; i++) {
    Engine::Clock::UseManualTime(0);
    // Both seeds come from the index, so each quality is measured on the same series of matches.
    std::mt19937 rng(i);
    war.Seed = i + 1;
    Server::MatchRelay relay;
    std::string winner;
    relay.OnWon = [&](const std::string& key, const std::string&, const std::string&) { winner = key; };
    // The tested connection plays first in even matches and second in odd ones, so an advantage of
    // either side cancels out.
    bool isSecond = i % 2;
    std::unique_ptr<Device> devices[2];
    for (bool second : {false, true}) {
      devices[second] = std::make_unique<Device>(
          war, second, SimulatedConnection(second == isSecond ? quality : ConnectionQuality(), rng), rng);
      Server::MatchRelay::Player player{.Key = second == isSecond ? "bad" : "good"};
      player.Info.Key = "p/" + player.Key;
      for (const auto& card : war.Left.Cards) player.Costs.Set(card.Id, 1);
      EXPECT_TRUE(relay.AcceptConnection(relay.Invite(player, "arena", {}), *devices[second]));
    }
    auto run = [&](int64_t until, auto isOver) {
      while (!isOver() && Now() < until) {
        Engine::Clock::Advance(0.01);
        for (auto& device : devices) device->Update();
      }
    };
    run(5000, [] { return false; });  // Both players load the battlefield.
    for (auto& device : devices) device->Send({PvpServerAction::ActionType::Ready});
    run(400'000,
        [&] { return !winner.empty() || (devices[0]->Battle.Logic->GameOver && devices[1]->Battle.Logic->GameOver); });
    // One device may know the result before the relay does, so messages under way get 3 more
    // seconds to arrive. Without a winner by then, the match counts as a draw.
    run(Now() + 3000, [&] { return !winner.empty(); });
    wins += winner.empty() ? 0.5 : winner == "bad";
  }
  // The clock is global, so manual time would otherwise leak into other tests in the same process.
  Engine::Clock::UseSystemTime();
  return 100 * wins / matches;
}

}  // namespace

TEST(Latency, DoesntDecideWhoWins) {
  const std::pair<const char*, ConnectionQuality> qualities[] = {
      {"far away", {.Delay = 400, .Jitter = 10}},
      {"uneven", {.Delay = 60, .Jitter = 80}},
      {"on a train", {.Delay = 60, .Jitter = 40, .StallInterval = 12000}},
  };
  for (const auto& [name, quality] : qualities) {
    double wins = GetWinPercentage(quality);
    // With 200 matches, the limits are 80 and 120 wins.
    EXPECT_GE(wins, 40) << name;
    EXPECT_LE(wins, 60) << name;
  }
}
