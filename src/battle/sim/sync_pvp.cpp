#include "battle/sim/sync_pvp.h"

#include <fmt/format.h>

#include "base/logging.h"
#include "battle/sim/battle_logic.h"
#include "battle/sim/entity_factory.h"

namespace App::Battle::Processors {

SyncPvpProcessor::SyncPvpProcessor(ComponentLookup& lookup, IMatchLink& link)
    : GameProcessor(lookup, {lookup.Character}), link(link) {
  EventReporter& reporter = lookup.Logic->Events;
  reporter.OnLoss.Add<&SyncPvpProcessor::OnGameOver>(this);
  reporter.OnVictory.Add<&SyncPvpProcessor::OnGameOver>(this);
  link.OnEvent.Add<&SyncPvpProcessor::AddServerEvent>(this);
}

SyncPvpProcessor::~SyncPvpProcessor() { link.OnEvent.Remove<&SyncPvpProcessor::AddServerEvent>(this); }

void SyncPvpProcessor::UseCard(const std::string& cardId, bool isEffect, bool usePosition, float position) {
  link.Perform(IMatchLink::Actions::UseCard, Json::Object({{"cardId", cardId},
                                                           {"position", position},
                                                           {"usePosition", usePosition},
                                                           {"isEffect", isEffect}}));
}

void SyncPvpProcessor::FinishBattle(bool won, const std::string& userKey) {
  OnFinishSent();
  link.Perform(IMatchLink::Actions::Finish, Json::Object({{"winner", won}, {"userKey", userKey}}));
}

void SyncPvpProcessor::Taunt(const std::string& tauntId) {
  link.Perform(IMatchLink::Actions::Taunt, Json::Object({{"taunt", tauntId}}));
}

void SyncPvpProcessor::OnGameOver(MissionRecord& record) {
  link.Perform(IMatchLink::Actions::SendRecord, Json::Object({{"record", WriteRecord(record)}}));
}

void SyncPvpProcessor::AddServerEvent(IMatchLink::Events type, JsonView payload) {
  int64_t now = Lookup.Logic->PlayTime;
  int64_t time = payload["time"].IsNull() ? 0 : payload["time"].Long();
  if (time == 0) time = now;
  if (time < now) {
    OnDesync();
    Lookup.Logic->Events.OnCanceled("STR_PVP_NETWORK_ISSUE");
  }
  events.push_back({type, time, Json(payload)});
}

// What isn't due yet doesn't hold up what is.
void SyncPvpProcessor::Run(const RunContext&, const EntitySet&) {
  for (size_t i = 0; i < events.size();) {
    if (events[i].time >= Lookup.Logic->PlayTime) {
      i++;
      continue;
    }
    ServerEvent due = std::move(events[i]);
    events.erase(events.begin() + static_cast<std::ptrdiff_t>(i));
    Apply(due);
  }
}

void SyncPvpProcessor::Apply(const ServerEvent& event) {
  BattleLogic& logic = *Lookup.Logic;
  switch (event.type) {
    case IMatchLink::Events::UsedCard: HandleUsedCard(event.payload); break;
    case IMatchLink::Events::Taunt:
      logic.Events.OnTaunt(event.payload["enemy"].Bool() ? logic.EnemyId : logic.PlayerId, event.payload["taunt"].Text());
      break;
    case IMatchLink::Events::Cancelled: logic.Events.OnCanceled("STR_PVP_SYNC_CANCEL"); break;
    case IMatchLink::Events::Disconnected: logic.Events.OnDisconnected(); break;
  }
}

// "enemy" is the right summoner, in the same message for both players.
void SyncPvpProcessor::HandleUsedCard(JsonView payload) {
  bool isRight = payload["enemy"].Bool();
  int owner = isRight ? Lookup.Logic->EnemyId : Lookup.Logic->PlayerId;
  BattleUiModel& model = *Lookup.Logic->GetBattleModel(owner);
  std::string cardId = payload["cardId"].Text();
  int button = FindButton(model, cardId);
  if (button == -1) {
    Logging::Get("battle").Error(fmt::format("Summoner {} used \"{}\", which it doesn't have.", owner, cardId));
    if (owner == Lookup.Logic->Own()) model.UnlockAll();
    return;
  }
  auto position = payload["position"].IsNull() ? 0.0F : payload["position"].Float();
  bool usePosition = payload["usePosition"].Bool();
  if (usePosition && payload["isEffect"].Bool()) {
    Lookup.Factory->CreateEffect(isRight ? CombatSide::Enemy : CombatSide::Player, position, Lookup.EffectStats[button]);
  } else if (usePosition) {
    Lookup.Factory->SpawnUnitAt(owner, Lookup.Stats[button], position);
  } else {
    Lookup.Factory->CreateUnit(owner, Lookup.Stats[button]);
  }
  model.UseUp(button);
}

}  // namespace App::Battle::Processors
