// Tests replays of recorded battles, with which the server checks their results.
#include "battle/scenario/replay.h"

#include <gtest/gtest.h>

#include <random>
#include <set>

#include "base/digest.h"
#include "battle/sim/manual_targeting.h"
#include "battle/sim/match_connection.h"
#include "battle/skills/skill_factory.h"
#include "data/battle_rules.h"
#include "data/custom_settings.h"
#include "play.h"

using namespace App;

namespace {

// Records are compared as text, so a difference in any field that is written counts.
std::string Text(const MissionRecordData& record) { return WriteRecord(record).Write(); }

// Battles with the game's own cards and missions.
class RecordedBattles : public testing::Test {
protected:
  // Shared by all battles of a test and constant, so no battle can change the data that a later
  // one or a replay uses.
  const std::unique_ptr<const Db::Data> data =
      Scenario::Load(SOURCE_DIR "/tests/battle/scenario/missions.json").MakeWorld();
  BattleConditions conditions;

  // Deals the first eight cards of a shuffled list, so the same seed gives the same deck again. At
  // least eight units must be in the game, because the index isn't checked. The order that shuffle
  // produces may differ between standard libraries, so no test relies on particular cards.
  Usr::Data::UserInfo MakePlayer(int seed, int level) const {
    std::vector<std::string> cards;
    for (const auto& [id, unit] : data->Units) {
      if (unit.InTheGame) cards.push_back(id);
    }
    std::ranges::shuffle(cards, std::minstd_rand(unsigned(seed)));
    Usr::Data::UserInfo player{.LastKnownLevel = level};
    for (size_t i = 0; i < 8; i++) player.Units.push_back({cards[i], level, {}});
    return player;
  }
  // Replaces all conditions, so the mode, arena and opponent of an earlier duel don't leak into
  // the next mission. The length of the mission's name serves as the seed of the deck, which
  // varies the cards but keeps them repeatable.
  void ChooseMission(const std::string& mission) {
    conditions = {.Mission = mission,
                  .Battlefield = Db::MissionEnvSetup{.EnvMissionId = mission, .Length = 15},
                  .Player = MakePlayer(int(mission.size()), 3)};
  }
  // ChooseMission has to come first, since it would reset the fields that are set after it. It
  // also picks a player of level 3, whom the duel replaces with one of level 4.
  void ChooseDuel(int seed) {
    ChooseMission("l01_t02_pve03");
    conditions.Mode = BattleModes::Pvp;
    conditions.Arena = "arena";
    conditions.Player = MakePlayer(seed, 4);
    conditions.Opponent = MakePlayer(-seed, 4);
  }

  // Selected anew from the current conditions on each call, so a battle and its replay get the
  // same rules as long as the conditions don't change in between.
  Db::CustomSettings Rules() const { return conditions.SelectRules(*data, nullptr); }
  MissionRecordData Repeat(const MissionRecordData& record) const { return Replay(conditions, *data, Rules(), record); }
  // Plays random cards as soon as possible, with random frame times.
  MissionRecordData PlayRandomCards(int seed) const {
    NullBattleFactory visuals;
    BattleHost host{.Visuals = visuals, .Skills = std::make_unique<Skills::SkillFactory>()};
    BattleLogic battle(conditions.Configure(*data, Rules(), seed), std::move(host));
    battle.InitEntities();
    // One generator supplies frame times, cards and positions, so the seed alone determines the
    // whole battle. Frames last from 0 to 99 ms, which also covers updates in which no time
    // passes.
    std::minstd_rand random(unsigned(seed) + 1);
    while (!battle.GameOver) {
      battle.Update(int(random() % 100));
      PlayRandomCard(battle, random);
    }
    return battle.Recording.Record;
  }
  static void PlayRandomCard(BattleLogic& battle, std::minstd_rand& random) {
    // The hand must not be empty, since its size is the divisor. The battles with a player without
    // cards therefore use PlayAutomatically instead.
    const auto& hand = battle.GetBattleModel(battle.LocalPlayerId())->Hand().Visible();
    BattleUiButtonModel& card = *hand[random() % hand.size()];
    battle.Lookup.TargetingTracker->Update();  // Plays an earlier aimed card before this one takes its energy.
    if (!card.Available()) return;
    card.Use();
    // Positions range from -10 to 9.99: a draw of 0 gives -10, and 1999 gives 19.99 - 10.
    battle.ManualTargetting(float(random() % 2000) / 100 - 10);  // Has no effect if the card isn't aimed.
  }
  // Records a battle, sends it through JSON, replays it and expects the same record again. The
  // conditions must already be chosen.
  void CheckReplay(int seed, bool hasAutoplay) const {
    // The server receives the record as JSON.
    MissionRecordData original =
        hasAutoplay ? PlayAutomatically(conditions, *data, Rules(), seed) : PlayRandomCards(seed);
    auto record = ReadRecord<MissionRecordData>(Json::Parse(Text(original)));
    // Guards against battles in which nearly nothing happens, whose replays would match trivially.
    ASSERT_GT(record.Events.size(), 5U);
    EXPECT_EQ(SeedOf(record), seed);
    // Compares inside EXPECT_TRUE, because EXPECT_EQ would print both long records on a failure.
    EXPECT_TRUE(Text(Repeat(record)) == Text(record)) << conditions.Mission << ", seed " << seed << ", " << hasAutoplay;
  }
};

}  // namespace

TEST_F(RecordedBattles, AreReplayedIdentically) {
  for (const auto& [id, mission] : data->Missions) {
    // Missions without an enemy team or without an entry for their AI are left out.
    if (!mission.EnemyTeam || !data->AiDb.Missions.Contains(id)) continue;
    ChooseMission(id);
    CheckReplay(7, false);
    CheckReplay(8, true);
  }
  // Odd seeds play random cards and even seeds play automatically, so duels cover both ways of
  // recording.
  for (int seed = 1; seed <= 40; seed++) {
    ChooseDuel(seed);
    CheckReplay(seed, seed % 2 == 0);
  }
}

// A forged record must neither break the server nor make the replay fail, because the server accepts the game's own
// result if a replay fails.
TEST_F(RecordedBattles, ForgedRecordsAreReplayed) {
  std::minstd_rand random(1);
  for (int seed = 1; seed <= 200; seed++) {
    ChooseDuel(seed);
    // Every tenth battle is recorded and replayed with a player who has no cards.
    if (seed % 10 == 0) conditions.Player.Units.clear();
    MissionRecordData record = PlayAutomatically(conditions, *data, Rules(), seed);
    // Changes about a third of the positions but few of the other fields, so that much of each
    // record still makes sense and the replay gets beyond its first events. Entities become -500
    // to 499 and event types 0 to 16. Frames become -999,999,999 to 1,147,483,646, which still
    // fits an int because the generator stays below 2^31 - 1.
    for (MissionRecordEvent& event : record.Events) {
      constexpr float positions[] = {0, -1e38F, 1e38F, 1000, std::numeric_limits<float>::infinity()};
      if (random() % 3 == 0) event.Pos = positions[random() % std::size(positions)];
      if (random() % 50 == 0) event.Entity = int(random() % 1000) - 500;
      if (random() % 50 == 0) event.EventType = MissionRecordEventTypes(random() % 17);
      if (random() % 500 == 0) event.Frame = int(random()) - 1'000'000'000;
    }
    // Only the absence of exceptions matters here. The outcome of a forged record is not compared
    // with anything.
    EXPECT_NO_THROW(Repeat(record)) << seed;
  }
}

// Two devices compute the same match. The battle server replays it from the cards that it has sent to them.
TEST_F(RecordedBattles, RealTimeMatchesAreReplayed) {
  // Plays one side of the match and is its own connection: Battle calls Perform when a card is
  // used. Members are initialized in the order of their declaration, so uses and Visuals must stay
  // above Battle, which needs them in its constructor.
  struct Device final : IMatchConnection {
    Device(BattleConfig config, std::vector<Json>& uses)
        : uses(uses), Battle(std::move(config), {Visuals, std::make_unique<Skills::SkillFactory>(), false, this}) {
      Battle.InitEntities();
    }
    // Takes the place of the server. Each used card is stamped with its side and a play time 300
    // ms ahead, so a card used at 1000 is due at 1300. This leaves both devices time to receive it
    // before it takes effect.
    void Perform(Actions action, Json payload) override {
      if (action != Actions::UseCard) return;
      constexpr int delay = 300;
      payload.Set("enemy", Battle.FlippedSides);
      payload.Set("time", Battle.PlayTime + delay);
      uses.push_back(std::move(payload));
    }
    std::vector<Json>& uses;
    NullBattleFactory Visuals;
    BattleLogic Battle;
  };
  std::set<MatchResult> results;
  for (int seed = 1; seed <= 20; seed++) {
    ChooseDuel(seed);
    conditions.Mode = BattleModes::Sync;
    // The second device sees the same match mirrored: the players trade places, and IsSecondPlayer
    // marks the flip. The seed has to be the same on both devices, or their battles would diverge.
    BattleConditions rightConditions = conditions;
    std::swap(rightConditions.Player, *rightConditions.Opponent);
    rightConditions.IsSecondPlayer = true;
    // Declared before the devices, which keep a reference to it.
    std::vector<Json> uses;
    Device left(conditions.Configure(*data, Rules(), seed), uses);
    Device right(rightConditions.Configure(*data, Rules(), seed), uses);
    std::minstd_rand random(unsigned(seed) + 1);
    // The index runs on across frames, so each device receives each card once and in the same
    // order. Cards used during a frame are delivered at the start of the next one. An index also
    // stays valid when the vector grows.
    for (size_t sent = 0; !left.Battle.GameOver;) {
      for (; sent < uses.size(); sent++) {
        for (Device* device : {&left, &right}) device->OnEvent(IMatchConnection::Events::UsedCard, uses[sent]);
      }
      for (Device* device : {&left, &right}) {
        device->Battle.Update(BattleLogic::FRAME_LIMIT_MS);
        if (!device->Battle.GameOver) PlayRandomCard(device->Battle, random);
      }
    }
    int end = left.Battle.PlayTime;
    MatchResult result = ReplayMatch(conditions, *data, Rules(), seed, uses, end);
    // Each device judges victory from its own side, so the two checks together also cover a draw,
    // in which neither may have won.
    EXPECT_EQ(result == MatchResult::LeftWon, left.Battle.Recording.IsPlayerVictory()) << seed;
    EXPECT_EQ(result == MatchResult::RightWon, right.Battle.Recording.IsPlayerVictory()) << seed;
    // The match is decided by its last moments: a replay that stops 100 ms earlier must not name a
    // winner yet.
    EXPECT_EQ(ReplayMatch(conditions, *data, Rules(), seed, uses, end - 100), MatchResult::Undecided);
    results.insert(result);
  }
  // If all 20 matches ended alike, a replay that always returned the same result could pass.
  EXPECT_GE(results.size(), 2U);
}

// The server only accepts battles from games that have the same version of the simulation. So the version has to change
// whenever battles get different results. The battles in this test don't depend on the game's data.
TEST(Simulation, VersionChangesWithResults) {
  // The version and the digest belong together and are updated together.
  constexpr int recordedVersion = 5;
  constexpr std::string_view recordedDigest = "c989e1c3430d11438ba299a417aff79c";
  Scenario scenario = Scenario::Load(SOURCE_DIR "/tests/battle/scenario/war.json");
  std::string results;
  // The battles differ only in their seed, which doubles as the loop's counter. Their records are
  // joined before hashing, so a change in any of the ten changes the digest.
  for (scenario.Seed = 1; scenario.Seed <= 10; scenario.Seed++) {
    ScenarioBattle battle(scenario);
    battle.Start();
    battle.Play();
    results += Text(battle.Logic->Recording.Record);
  }
  std::string digest = MD5::Md5Sum(results);
  if (digest == recordedDigest) return;
  // The failure message contains the new digest, so it can be copied from the test's output.
  ADD_FAILURE() << "Battles have other results than in version " << recordedVersion << " of the simulation.\n"
                << "Increase Battle::SimulationVersion, unless this version was never released. Then record it here, "
                << "with the digest " << digest;
}
