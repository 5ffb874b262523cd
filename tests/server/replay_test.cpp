// The server replays battles before it accepts their results.
#include <gtest/gtest.h>

#include "base/date.h"
#include "base/files.h"
#include "battle/scenario/replay.h"
#include "battle/scenario/scenario.h"
#include "battle/sim/battle_logic.h"
#include "battle/skills/skill_factory.h"
#include "data/battle_rules.h"
#include "data/custom_settings.h"
#include "net/battle_actions.h"
#include "net/event_actions.h"
#include "server/players.h"

using namespace App;
using namespace Net::Api;
using Battle::MissionRecordData;

namespace {

// A player in the arena, whose battles are replayed by the server.
struct ReplayTest : testing::Test {
  // Googletest constructs a new fixture for each test, so no test sees the account, store or clock
  // that another one has changed.
  const std::unique_ptr<const Db::Data> data =
      Db::JSONDataFactory().Create(IOUtils::LoadText(BINARY_DIR "/content/Data/gamedb.json"));
  const Server::ActionHandlers handlers;
  Server::Store store{":memory:"};
  // The server's clock in milliseconds. It stands still unless a test or Finish() moves it.
  int64_t now = 1'700'000'000'000;
  // NewAccount reads data, store and now, and members are initialised in the order of their
  // declaration, so these three must stay above this one.
  Server::Account account = Server::NewAccount(*data, store, now);
  // Send() copies this and shouldAcceptAllResults into each request's context, so a test can
  // change them between two requests.
  int simulationVersion = Battle::SimulationVersion;
  bool shouldAcceptAllResults = false;
  static constexpr auto arena = "arena";
  static constexpr int weak = 1, strong = 10;

  ReplayTest() {
    for (auto& [id, card] : account.Profile.Cards.OwnedCards) card.Level = 5;  // Enough to win against weak opponents.
  }

  // Passes the request directly to the handlers, without a network. The JSON gets the type and id
  // that HandleAction expects, and the result is the "detail" part of the reply.
  template <class Request>
  Json Send(const Request& request) {
    Server::RequestContext context(account, *data, store, now);
    // Each request starts from the same seed, which keeps the server's random choices repeatable.
    context.Random.seed(1);
    context.SimulationVersion = simulationVersion;
    context.ShouldAcceptAllResults = shouldAcceptAllResults;
    Json action = Net::ActionTypeOf<Request>().Request.Write(&request);
    action.Set("type", Request::Type);
    action.Set("id", 1);
    return Json(handlers.HandleAction(context, action)["detail"]);
  }
  // Starts a battle against an opponent with cards of this level.
  const Battle::BattleConditions& Start(int opponentLevel) {
    // The candidate has to be stored in the account first, because its level and cards are then
    // edited there before the battle starts. The returned reference points into
    // account.StartedBattle and is only good while that battle is stored.
    Send(GetPvpCandidateRequest{.Arena = arena});
    Usr::Data::UserInfo& opponent = account.Candidates.GetOrAdd(arena);
    opponent.LastKnownLevel = opponentLevel;
    for (Usr::Data::PublicUnit& card : opponent.Units) card.Level = opponentLevel;
    if (opponentLevel == weak) opponent.Units.resize(2);  // Few enough for the cards of a new player.
    EXPECT_EQ(StartAndSeeMessage(), "null");
    return account.StartedBattle->Conditions;
  }
  // Write() returns JSON text, so a message arrives with its quotation marks, and "null" means
  // that nothing stood in the way of the battle.
  std::string StartAndSeeMessage() { return Send(StartPvpMissionRequest{.Arena = arena})["missed"].Write(); }
  // Moves the clock first, because the server compares the time since the start with the length of
  // the record. The key is computed from the record as passed in, so a forged record has a
  // matching key and has to be exposed by the replay.
  Json Finish(const MissionRecordData& record, int64_t milliseconds = 10 * Minute) {
    now += milliseconds;
    return Send(FinishPvpMissionRequest{.Arena = arena,
                                        .Record = record,
                                        .PvpMissionId = account.PvpMissionId,
                                        .BattleKey = Net::NetActions::MushBattle(record, *data)});
  }
  int Trophies() const { return account.Profile.Trophies[arena]; }

  MissionRecordData Play(const Battle::BattleConditions& conditions, int seed = 1) const {
    return Battle::PlayAutomatically(conditions, *data, conditions.SelectRules(*data, nullptr), seed);
  }
  // Looks only at the last event, so the record must not be empty.
  static bool IsWon(const MissionRecordData& record) {
    const Battle::MissionRecordEvent& end = record.Events.back();
    return end.EventType == Battle::MissionRecordEventTypes::PlayerDeath && end.Side == Battle::CombatSide::Enemy;
  }
  // Tries several seeds until the battle is won.
  MissionRecordData PlayToWin(const Battle::BattleConditions& conditions) const {
    // Play() uses seed 1 by default, so the loop continues with 2. If no seed up to 50 wins, the
    // last lost battle is returned, and callers that need a victory must check it with IsWon().
    constexpr int maxSeed = 50;
    MissionRecordData record = Play(conditions);
    for (int seed = 2; seed <= maxSeed && !IsWon(record); seed++) record = Play(conditions, seed);
    return record;
  }
  // With no cards to defend the opponent, the automatic player wins even against a level at which
  // it would otherwise lose.
  MissionRecordData PlayWithoutOpponent(Battle::BattleConditions conditions) const {
    conditions.Opponent->Units.clear();
    return Play(conditions);
  }
  // Runs the battle step by step instead of using PlayAutomatically(), because energy and charge
  // have to be refilled between the updates. The record then contains more cards than the player
  // could have paid for.
  MissionRecordData PlayWithUnlimitedEnergy(const Battle::BattleConditions& conditions) const {
    Battle::NullBattleFactory visuals;
    Battle::BattleHost host{.Visuals = visuals, .Skills = std::make_unique<Battle::Skills::SkillFactory>()};
    Battle::BattleLogic battle(conditions.Configure(*data, conditions.SelectRules(*data, nullptr), 1), std::move(host));
    battle.InitEntities();
    while (!battle.GameOver) {
      battle.Update(Battle::BattleLogic::FRAME_LIMIT_MS);
      battle.TutorialAccess.SetEnergy(battle.PlayerId, 10);
      for (Battle::BattleUiButtonModel* card : battle.GetBattleModel(battle.PlayerId)->Hand().Visible()) {
        battle.TutorialAccess.SetCharge(*card, 1);
        // Cards whose entity has effect stats are left in the hand, since Use() is called here
        // without a target.
        bool isAimed = battle.Lookup.EffectStats.Has(card->Entity);
        if (!isAimed && card->Available()) card->Use();
      }
    }
    return battle.Recording.Record;
  }
};

}  // namespace

TEST_F(ReplayTest, ForgedVictoriesDontCount) {
  using Forgery = std::function<MissionRecordData(Battle::BattleConditions)>;
  // The name is printed if a case fails. Each function receives the conditions of the battle just
  // started and returns a record that claims a victory.
  const std::pair<const char*, Forgery> forgeries[] = {
      {"forged end",
       [&](const auto& conditions) {
         MissionRecordData record = Play(conditions);
         // Only the side of the final event changes. Everything before it still shows the battle
         // as it was played.
         record.Events.back().Side = Battle::CombatSide::Enemy;
         return record;
       }},
      {"only an end",
       [](const auto&) {
         return MissionRecordData{
             {{.EventType = Battle::MissionRecordEventTypes::PlayerDeath, .Side = Battle::CombatSide::Enemy}}};
       }},
      {"unlimited energy", [&](const auto& conditions) { return PlayWithUnlimitedEnergy(conditions); }},
      {"other cards",
       [&](Battle::BattleConditions conditions) {
         // The record is consistent in itself, but it was played with cards and levels that differ
         // from those in the conditions the server has stored.
         conditions.Player.Units = {{"Knight1", 15}, {"Ogre1", 15}, {"Archer1", 15}};
         conditions.Player.LastKnownLevel = 15;
         return PlayToWin(conditions);
       }},
      {"higher levels",
       [&](Battle::BattleConditions conditions) {
         for (auto& card : conditions.Player.Units) card.Level = 15;
         conditions.Player.LastKnownLevel = 15;
         return PlayToWin(conditions);
       }},
      {"weaker opponent", [&](const auto& conditions) { return PlayWithoutOpponent(conditions); }},
      {"no seed", [&](const auto& conditions) {
         MissionRecordData record = PlayWithoutOpponent(conditions);
         record.Events.front().Value2.clear();
         return record;
       }}};
  // Uses up the one contradicted victory that the server tolerates each week. Otherwise the first
  // forgery would count. The seven cases take 70 minutes on the test's clock, so the week doesn't
  // end in between.
  account.LastToleratedAt = now;
  for (const auto& [name, forge] : forgeries) {
    MissionRecordData record = forge(Start(strong));
    // A forgery that doesn't claim a victory would earn no trophies anyway, and the checks below
    // would prove nothing.
    ASSERT_TRUE(IsWon(record)) << name;
    EXPECT_TRUE(Finish(record)["unconfirmed"] == Json(true)) << name;
    EXPECT_EQ(Trophies(), 0) << name;
    EXPECT_TRUE(account.Profile.ChestSlots.empty()) << name;
  }
}

TEST_F(ReplayTest, GenuineVictoriesCount) {
  int victories = 0;
  for (int seed = 1; seed <= 10; seed++) {
    MissionRecordData record = Play(Start(weak), seed);
    // Read after Start(), so that the comparison covers only what finishing the battle changes.
    int previousTrophies = Trophies();
    EXPECT_TRUE(Finish(record)["unconfirmed"] == Json(false));
    // Defeats must be confirmed as well, but only victories may raise the trophies.
    EXPECT_EQ(Trophies() > previousTrophies, IsWon(record));
    victories += IsWon(record);
  }
  // Ten defeats would pass the loop without testing a single victory.
  EXPECT_GT(victories, 0);
  EXPECT_EQ(account.LastToleratedAt, 0);
}

TEST_F(ReplayTest, ContradictedVictoriesCountOnceAWeek) {
  // Claims a victory that the server's replay contradicts, and returns the trophies gained by it.
  auto claimVictory = [&] {
    int previousTrophies = Trophies();
    Finish(PlayWithoutOpponent(Start(strong)));
    Send(GetPvpCandidateRequest{.Arena = arena});  // Would cost trophies if the battle hadn't ended.
    return Trophies() - previousTrophies;
  };
  // LastToleratedAt is still 0 here, so the first claim is tolerated.
  EXPECT_EQ(claimVictory(), 30);
  EXPECT_EQ(claimVictory(), 0);
  // Each claim also takes 10 minutes. The third one comes 6 days and 20 minutes after the
  // tolerated one, which is too early. The fourth comes after 7 days and 30 minutes and counts,
  // which also shows that rejected claims don't start the week anew.
  now += 6 * Day;
  EXPECT_EQ(claimVictory(), 0);
  now += Day;
  EXPECT_EQ(claimVictory(), 30);
  EXPECT_EQ(claimVictory(), 0);
  // With this setting both claims count, although the week has only just begun.
  shouldAcceptAllResults = true;
  EXPECT_EQ(claimVictory(), 30);
  EXPECT_EQ(claimVictory(), 30);
}

TEST_F(ReplayTest, RecordsMustNotBeLongerThanTheBattle) {
  account.LastToleratedAt = now;
  // The battle is finished this many milliseconds sooner than its record lasts. A record of 60,000
  // ms sent after 55,000 ms is refused, but one sent after 59,000 ms passes, which leaves room for
  // small differences between the clocks.
  for (auto [missing, isUnconfirmed] : {std::pair(5000, true), {1000, false}}) {
    MissionRecordData record = PlayToWin(Start(weak));
    EXPECT_EQ(Finish(record, record.Events.back().Time - missing)["unconfirmed"], Json(isUnconfirmed));
  }
}

// If the server can't check a battle because of an update, the victory counts.
TEST_F(ReplayTest, UpdatesKeepVictories) {
  const std::function<void()> updates[] = {[&] { account.StartedBattle.reset(); },
                                           [&] { account.StartedBattle->World = "an older one"; },
                                           [&] { account.StartedBattle->Simulation--; },
                                           [&] { account.StartedBattle->Conditions.Mission = "a removed one"; }};
  for (const auto& update : updates) {
    int previousTrophies = Trophies();
    MissionRecordData record = PlayWithoutOpponent(Start(strong));
    // Must come after the battle has been played, because the record is made from the stored
    // conditions that the update changes or removes.
    update();
    Finish(record);
    EXPECT_EQ(Trophies(), previousTrophies + 30);
  }
  // These victories don't use up the weekly tolerance, which is why all four can count within 40
  // minutes.
  EXPECT_EQ(account.LastToleratedAt, 0);
}

TEST_F(ReplayTest, OtherVersionsCantStartBattles) {
  // Version 0 is older than the server's and the other one is newer by one, and each has its own
  // message. All three ways to start a battle must refuse both.
  for (auto [version, message] :
       {std::pair(0, R"("STR_OLD_CLIENT")"), {Battle::SimulationVersion + 1, R"("STR_MISSED_SERVER")"}}) {
    simulationVersion = version;
    EXPECT_EQ(StartAndSeeMessage(), message);
    EXPECT_EQ(Send(StartMissionRequest{.LevelId = "l00_t00_tut1001"})["missed"].Write(), message);
    EXPECT_EQ(Send(StartSyncPvpMissionRequest{})["missed"].Write(), message);
  }
}

// In events that count damage, the score can't be forged either.
TEST_F(ReplayTest, EventScoresAreReplayed) {
  constexpr auto event = "big_drum";
  Server::RequestContext(account, *data, store, now).OpenAllEvents();
  Send(EnterLiveOpsEventRequest{.EventId = event});
  // Plays one round of the event. The change is applied before the key is computed, so the key
  // fits the changed record, too.
  auto play = [&](const std::function<void(MissionRecordData&)>& change) {
    Send(GetEventCandidateRequest{.EventId = event});
    EXPECT_EQ(Send(StartEventMissionRequest{.EventId = event})["missed"].Write(), "null");
    MissionRecordData record = Play(account.StartedBattle->Conditions);
    change(record);
    // Time has to pass, or the record would be longer than the battle.
    now += 3 * Minute;
    return Send(FinishEventMissionRequest{
        .EventId = event, .Record = record, .BattleKey = Net::NetActions::MushBattle(record, *data)});
  };
  int damage = play([](MissionRecordData&) {})["damageDoneToEnemyPlayer"].Int();
  EXPECT_GT(damage, 0);
  EXPECT_EQ(account.LastToleratedAt, 0);
  account.LastToleratedAt = now;
  Json response = play([](MissionRecordData& record) {
    // Inserted before the last event, so that the record still ends like a real one.
    record.Events.insert(record.Events.end() - 1, {.EventType = Battle::MissionRecordEventTypes::HealthDamage,
                                                   .Side = Battle::CombatSide::Enemy,
                                                   .Value = "5000"});
  });
  EXPECT_TRUE(response["unconfirmed"] == Json(true));
  // The progress is still the damage of the first round. The forged 5000 hasn't been added.
  EXPECT_EQ(account.Profile.LiveOpsEvents[0].Progress, damage);
}
