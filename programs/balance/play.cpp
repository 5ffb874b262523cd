#include "play.h"

#include "battle/scenario/scenario.h"
#include "battle/skills/skill_factory.h"

using namespace App::Battle;

MissionRecordData PlayBattle(const Db::Data& data, const Db::CustomSettings& rules, int seed,
                             const std::function<void(BattleConfig&)>& prepare) {
  BattleConfig config(data, rules, seed);
  prepare(config);
  NoPictures pictures;
  BattleHost host{.Visuals = pictures, .Skills = std::make_unique<Skills::SkillFactory>(), .AutoPlay = true};
  BattleLogic battle(std::move(config), std::move(host));
  battle.InitEntities();
  constexpr int longest = 600'000;
  while (!battle.GameOver && battle.PlayTime < longest) battle.Update(BattleLogic::FRAME_LIMIT_MS);
  return battle.Recording.Record;
}

double Win(const MissionRecordData& record) {
  const MissionRecordEvent& last = record.Events.back();
  if (last.EventType != MissionRecordEventTypes::PlayerDeath) return 0.5;
  return last.Side == CombatSide::Enemy;
}

int Seconds(const MissionRecordData& record) { return record.Events.back().Time / 1000; }
