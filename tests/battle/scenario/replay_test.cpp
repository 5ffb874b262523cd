// Replaying battles from their records, as the server does.
#include "battle/scenario/replay.h"

#include <gtest/gtest.h>

#include <random>

#include "battle/sim/manual_targeting.h"
#include "battle/skills/skill_factory.h"
#include "data/battle_rules.h"
#include "data/custom_settings.h"
#include "play.h"

using namespace App;

namespace {

std::string Text(const MissionRecordData& record) { return WriteRecord(record).Write(); }

// Battles with the game's own cards and missions.
class RecordedBattles : public testing::Test {
protected:
  const std::unique_ptr<const Db::Data> data =
      Scenario::Load(SOURCE_DIR "/tests/battle/scenario/missions.json").MakeWorld();
  BattleConditions conditions;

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
  void ChooseMission(const std::string& mission) {
    conditions = {.Mission = mission,
                  .Battlefield = Db::MissionEnvSetup{.EnvMissionId = mission, .Length = 15},
                  .Player = MakePlayer(int(mission.size()), 3)};
  }
  void ChooseDuel(int seed) {
    ChooseMission("l01_t02_pve03");
    conditions.Mode = BattleModes::Pvp;
    conditions.Arena = "arena";
    conditions.Player = MakePlayer(seed, 4);
    conditions.Opponent = MakePlayer(-seed, 4);
  }

  Db::CustomSettings Rules() const { return conditions.SelectRules(*data, nullptr); }
  MissionRecordData Repeat(const MissionRecordData& record) const { return Replay(conditions, *data, Rules(), record); }
  // Either the game's AI plays the user's cards, or they are played as soon as possible, with frames of any length.
  MissionRecordData Play(int seed, bool hasAutoplay) const {
    NullBattleFactory visuals;
    BattleHost host{.Visuals = visuals, .Skills = std::make_unique<Skills::SkillFactory>(), .AutoPlay = hasAutoplay};
    BattleLogic battle(conditions.Configure(*data, Rules(), seed), std::move(host));
    battle.InitEntities();
    std::minstd_rand random(unsigned(seed) + 1);
    while (!battle.GameOver) {
      battle.Update(int(random() % 100));
      if (hasAutoplay) continue;
      const auto& hand = battle.GetBattleModel(battle.PlayerId)->Hand().Visible();
      BattleUiButtonModel& card = *hand[random() % hand.size()];
      battle.Lookup.TargetingTracker
          ->Update();  // Uses the last card if it was aimed, before this one takes its energy.
      if (!card.Available()) continue;
      card.Use();
      battle.ManualTargetting(float(random() % 2000) / 100 - 10);  // Without effect if the card isn't aimed.
    }
    return battle.Recording.Record;
  }
  void CheckReplay(int seed, bool hasAutoplay) const {
    // The server receives the record as JSON.
    auto record = ReadRecord<MissionRecordData>(Json::Parse(Text(Play(seed, hasAutoplay))));
    ASSERT_GT(record.Events.size(), 20U);
    EXPECT_EQ(SeedOf(record), seed);
    EXPECT_TRUE(Text(Repeat(record)) == Text(record)) << conditions.Mission << ", seed " << seed << ", " << hasAutoplay;
  }
};

}  // namespace

TEST_F(RecordedBattles, AreReplayedIdentically) {
  for (const auto& [id, mission] : data->Missions) {
    if (!mission.EnemyTeam || !data->AiDb.Missions.Contains(id)) continue;
    ChooseMission(id);
    CheckReplay(7, false);
    CheckReplay(8, true);
  }
  for (int seed = 1; seed <= 40; seed++) {
    ChooseDuel(seed);
    CheckReplay(seed, seed % 2 == 0);
  }
}
