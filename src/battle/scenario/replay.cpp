/*
 * Simulates battles without rendering: from a record, from the messages of a real-time match, or
 * with an AI on the user's side. Each of the three functions configures a BattleLogic from the
 * conditions, calls InitEntities, and then advances it in steps of FRAME_LIMIT_MS until the battle
 * is over or a limit is reached. Replay and PlayAutomatically return the record that the
 * simulation wrote, while ReplayMatch learns the winner from the logic's events.
 */
#include "battle/scenario/replay.h"

#include "base/numbers.h"
#include "battle/scenario/scenario.h"
#include "battle/sim/match_connection.h"
#include "battle/skills/skill_factory.h"

namespace App::Battle {

using enum MissionRecordEventTypes;

namespace {

// Replays stop after ten minutes. All real battles are shorter, but without this limit, a forged record could keep the
// server busy.
constexpr int maxFrame = 600'000 / BattleLogic::FRAME_LIMIT_MS;

// Replays the use of a card, if possible. If the card has to be aimed, the previous event contains the target position.
void PlayCard(BattleLogic& battle, const MissionRecordEvent& use, const MissionRecordEvent* previousEvent) {
  BattleUiButtonModel* button = battle.GetBattleModel(battle.LocalPlayerId())->Find(use.Entity);
  // The entity comes from the record and needn't be one of the player's cards, so this is checked
  // before its stats are looked up.
  if (!button || !button->Available()) return;
  const UnitStats& card = *battle.Lookup.Stats[use.Entity];
  // The same entity can be a different card if the record doesn't fit the conditions.
  if (card.Id != use.Value) return;
  bool isAimed = card.EffectOnly || card.Placeable;
  if (!isAimed) button->InternalUse();
  else if (previousEvent && previousEvent->EventType == Ability) button->InternalUse(previousEvent->Pos);
}

}  // namespace

MissionRecordData Replay(const BattleConditions& conditions, const Db::Data& data, const Db::CustomSettings& rules,
                         const MissionRecordData& record) {
  NullBattleFactory visuals;
  BattleHost host{.Visuals = visuals, .Skills = std::make_unique<Skills::SkillFactory>()};
  BattleLogic battle(conditions.Configure(data, rules, SeedOf(record).value_or(0)), std::move(host));
  battle.InitEntities();
  // An event of frame 120 is handled once Frame has reached 120. If the frame has already passed,
  // this does nothing, so events in the wrong order can't turn back the battle.
  auto playUntil = [&](int frame) {
    while (!battle.GameOver && battle.Frame < std::min(frame, maxFrame)) battle.Update(BattleLogic::FRAME_LIMIT_MS);
  };
  CombatSide userSide = battle.Lookup.Team[battle.LocalPlayerId()];
  const MissionRecordEvent* previousEvent = nullptr;
  for (const MissionRecordEvent& event : record.Events) {
    playUntil(event.Frame);
    if (battle.GameOver) break;
    bool isUse = event.EventType == CardUsed || event.EventType == UnitSkillUsed;
    if (isUse && event.Side == userSide) PlayCard(battle, event, previousEvent);
    if (event.EventType == PlayerQuits) battle.QuitEventBattle();
    // Set for ignored events, too, so a target position counts only if it directly precedes the
    // use. After Ability, CardUsed, an aimed card is played at the recorded position; with another
    // event in between, it is skipped.
    previousEvent = &event;
  }
  // The battle is decided during the last simulation step, so run this step, too.
  if (!record.Events.empty()) playUntil(record.Events.back().Frame + 1);
  return battle.Recording.Record;
}

MatchResult ReplayMatch(const BattleConditions& conditions, const Db::Data& data, const Db::CustomSettings& rules,
                        int seed, std::span<const Json> uses, int duration) {
  // Swallows the battle's own actions, because a replay has no server to send them to.
  struct RecordedConnection final : IMatchConnection {
    void Perform(Actions, Json) override {}
  } connection;
  NullBattleFactory visuals;
  BattleHost host{.Visuals = visuals, .Skills = std::make_unique<Skills::SkillFactory>(), .Match = &connection};
  BattleLogic battle(conditions.Configure(data, rules, seed), std::move(host));
  MatchResult result = MatchResult::Undecided;
  // Victory and loss are seen from the player in `conditions`, who is on the left. If none of
  // these events occurs in time, the result stays Undecided.
  battle.Events.OnVictory.Add([&](MissionRecord&) { result = MatchResult::LeftWon; });
  battle.Events.OnLoss.Add([&](MissionRecord&) { result = MatchResult::RightWon; });
  battle.Events.OnDraw.Add([&](MissionRecord&) { result = MatchResult::Draw; });
  battle.InitEntities();
  // All uses are delivered before the first step, not at the times when they were played.
  for (const Json& use : uses) connection.OnEvent(IMatchConnection::Events::UsedCard, use);
  while (!battle.GameOver && battle.PlayTime < duration && battle.Frame < maxFrame)
    battle.Update(BattleLogic::FRAME_LIMIT_MS);
  return result;
}

MissionRecordData PlayAutomatically(const BattleConditions& conditions, const Db::Data& data,
                                    const Db::CustomSettings& rules, int seed) {
  NullBattleFactory visuals;
  BattleHost host{.Visuals = visuals, .Skills = std::make_unique<Skills::SkillFactory>(), .AutoPlay = true};
  BattleLogic battle(conditions.Configure(data, rules, seed), std::move(host));
  battle.InitEntities();
  while (!battle.GameOver && battle.Frame < maxFrame) battle.Update(BattleLogic::FRAME_LIMIT_MS);
  return battle.Recording.Record;
}

std::optional<int> SeedOf(const MissionRecordData& record) {
  // Only a PlayerSpawn at the very beginning carries the seed, in Value2. Replay falls back to
  // seed 0 if there is none.
  if (record.Events.empty() || record.Events.front().EventType != PlayerSpawn) return std::nullopt;
  return ParseInt(record.Events.front().Value2);
}

}  // namespace App::Battle
