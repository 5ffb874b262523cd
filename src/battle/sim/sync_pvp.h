#pragma once

#include <string>
#include <vector>

#include "base/json.h"
#include "battle/sim/processors/game_processor.h"

namespace App::Battle {

class MissionRecord;

// The line to the battle server of a real-time match.
class IMatchLink {
public:
  enum class Actions { Taunt, Finish, UseCard, SendRecord };
  enum class Events { Disconnected, BattleUpdated, Taunt, UsedCard };

  virtual void Perform(Actions action, Json payload) = 0;
  virtual bool IsCancelled(JsonView battle) const = 0;  // What a BattleUpdated event says.

  Event<Events, JsonView> OnEvent;  // On the thread of the battle.

protected:
  ~IMatchLink() = default;
};

namespace Processors {

// In a real-time match nothing happens at the press of a button: every use goes to the server, and comes back to both
// players with the battle time at which it counts. So both run the same battle.
class SyncPvpProcessor : public GameProcessor {
public:
  SyncPvpProcessor(ComponentLookup& lookup, IMatchLink& link);

  void UseCard(const std::string& cardId, bool isEffect, bool usePosition, float position);
  void FinishBattle(bool won, const std::string& userKey);
  void Taunt(const std::string& tauntId);

  Event<> OnFinishSent;
  Event<> OnDesync;  // An event came too late.

protected:
  void Run(const RunContext& context, const EntitySet& selected) override;

private:
  struct ServerEvent {
    IMatchLink::Events type;
    Json payload;
  };
  void AddServerEvent(IMatchLink::Events type, JsonView payload);
  void Apply(const ServerEvent& event);
  void HandleUsedCard(JsonView payload);
  void OnGameOver(MissionRecord& record);

  IMatchLink& link;
  std::vector<ServerEvent> events;
};

}  // namespace Processors

}  // namespace App::Battle
