/*
 * Sends the local player's actions to the match server and replays the events that come back at
 * their battle time. UseCard changes nothing in the battle itself: the card is played when a
 * UsedCard event arrives, passes through AddServerEvent into the queue, and is taken out by Run
 * once the battle clock has passed its time. HandleUsedCard then checks the card again before it
 * creates a unit or an effect. The queue keeps the order of arrival, not of time.
 */
#include "battle/sim/sync_pvp.h"

#include <fmt/format.h>

#include "base/logging.h"
#include "battle/sim/battle_logic.h"
#include "battle/sim/entity_factory.h"

namespace App::Battle::Processors {

SyncPvpProcessor::SyncPvpProcessor(ComponentLookup& lookup, IMatchConnection& connection)
    : GameProcessor(lookup, {lookup.Character}), connection(connection) {
  EventReporter& reporter = lookup.Logic->Events;
  reporter.OnLoss.Add<&SyncPvpProcessor::OnGameOver>(this);
  reporter.OnVictory.Add<&SyncPvpProcessor::OnGameOver>(this);
  connection.OnEvent.Add<&SyncPvpProcessor::AddServerEvent>(this);
}

// The connection isn't owned and may outlive this object. Without this, it would call a destroyed
// processor.
SyncPvpProcessor::~SyncPvpProcessor() { connection.OnEvent.Remove<&SyncPvpProcessor::AddServerEvent>(this); }

void SyncPvpProcessor::UseCard(const std::string& cardId, bool isEffect, bool usePosition, float position) {
  connection.Perform(
      IMatchConnection::Actions::UseCard,
      Json::Object({{"cardId", cardId}, {"position", position}, {"usePosition", usePosition}, {"isEffect", isEffect}}));
}

void SyncPvpProcessor::FinishBattle(bool won, const std::string& userKey) {
  // Raised before the message is handed to the connection, so handlers can't rely on it having
  // been sent.
  OnFinishSent();
  connection.Perform(IMatchConnection::Actions::Finish, Json::Object({{"winner", won}, {"userKey", userKey}}));
}

void SyncPvpProcessor::Taunt(const std::string& tauntId) {
  connection.Perform(IMatchConnection::Actions::Taunt, Json::Object({{"taunt", tauntId}}));
}

// Handles victories and losses alike: the constructor registers it for both.
void SyncPvpProcessor::OnGameOver(MissionRecord& record) {
  connection.Perform(IMatchConnection::Actions::SendRecord,
                     Json::Object({{"record", WriteRecord<BattleSummary>(record)}}));
}

void SyncPvpProcessor::AddServerEvent(IMatchConnection::Events type, JsonView payload) {
  ServerEvent event;
  // An event without a payload keeps its default values, including the time 0, which is replaced
  // by the current time below.
  if (!payload.IsNull()) ReadRecord(event, payload);
  event.Type = type;
  int64_t now = Lookup.Logic->PlayTime;
  if (event.Time == 0) event.Time = now;  // Events without a time, such as a cancellation, take effect now.
  bool isTooLate = event.Time < now;      // This device has already simulated that time without the event.
  // At a play time of 1000, an event for 950 is too late, but one for 1000 isn't, because Run
  // hasn't handled that time yet. A late event is reported and still queued.
  if (isTooLate) {
    OnDesync();
    Lookup.Logic->Events.OnCanceled("STR_PVP_NETWORK_ISSUE");
  }
  events.push_back(std::move(event));
}

void SyncPvpProcessor::Run(const RunContext&, const EntitySet&) {
  size_t i = 0;
  while (i < events.size()) {
    // The comparison is strict: an event for 1000 waits while the play time is 1000 and runs at
    // the next greater value. This matches the check in AddServerEvent, which accepts an event for
    // the current time.
    bool isDue = events[i].Time < Lookup.Logic->PlayTime;
    if (!isDue) {
      i++;  // Events that aren't due yet don't delay the others.
      continue;
    }
    // The event leaves the queue before it is handled, so a handler that queues another event
    // can't invalidate it. `i` stays the same, because the next event has moved to this index.
    ServerEvent dueEvent = std::move(events[i]);
    events.erase(events.begin() + std::ptrdiff_t(i));
    HandleServerEvent(dueEvent);
  }
}

void SyncPvpProcessor::HandleServerEvent(const ServerEvent& event) {
  BattleLogic& logic = *Lookup.Logic;
  switch (event.Type) {
    case IMatchConnection::Events::UsedCard: HandleUsedCard(event); break;
    case IMatchConnection::Events::Taunt:
      logic.Events.OnTaunt(event.IsRightSide ? logic.EnemyId : logic.PlayerId, event.Taunt);
      break;
    case IMatchConnection::Events::Cancelled: logic.Events.OnCanceled("STR_PVP_SYNC_CANCEL"); break;
    case IMatchConnection::Events::Disconnected: logic.Events.OnDisconnected(); break;
  }
}

// Returns true if the event is a valid use of the card. Only spells and placed units may have a position. All other
// units appear next to their summoner. Without this check, a modified client could place them next to its opponent.
bool SyncPvpProcessor::IsValidUse(const UnitStats& card, const ServerEvent& event) {
  // So a spell needs both the position and the effect flag, a placeable unit needs the position
  // without the flag, and any other unit must come without a position.
  bool isAimed = card.EffectOnly || card.Placeable;
  return event.UsePosition == isAimed && event.IsSpell() == card.EffectOnly;
}

void SyncPvpProcessor::HandleUsedCard(const ServerEvent& event) {
  int summoner = event.IsRightSide ? Lookup.Logic->EnemyId : Lookup.Logic->PlayerId;
  BattleUiModel& summonerCards = *Lookup.Logic->GetBattleModel(summoner);
  const BattleUiButtonModel* button = summonerCards.Find(event.CardId);
  // The order matters: `button` is null for an unknown card and must be checked before its stats
  // are read.
  if (!button || !IsValidUse(*Lookup.Stats[button->Entity], event) || !Lookup.Manager.CanCreateEntity()) {
    Dbg::Logging::Get("battle").Error(
        fmt::format("Rejected the card \"{}\" of summoner {}: unknown card, invalid position or too many entities.",
                    event.CardId, summoner));
    // Either way a pending use is rejected. Without a button it isn't known which one was meant,
    // so the oldest is taken.
    if (button) summonerCards.RejectUse(button->Entity);
    else summonerCards.RejectOldestUse();
    return;
  }
  int card = button->Entity;
  if (event.IsSpell()) {
    Lookup.Factory->CreateEffect(event.IsRightSide ? CombatSide::Enemy : CombatSide::Player, event.Position,
                                 Lookup.EffectStats[card]);
  } else if (event.UsePosition) {
    Lookup.Factory->SpawnUnitAt(summoner, Lookup.Stats[card], event.Position);
  } else {
    Lookup.Factory->CreateUnit(summoner, Lookup.Stats[card]);
  }
  // Comes after the creation, so a rejected card isn't used up.
  summonerCards.UseUp(card);
}

}  // namespace App::Battle::Processors
