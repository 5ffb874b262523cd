#pragma once

#include <string>
#include <vector>

#include "battle/sim/match_connection.h"
#include "battle/sim/processors/game_processor.h"

namespace App::Battle {

class MissionRecord;

namespace Processors {

// Synchronises a real-time match with the battle server. When a player uses a card, the server tells both devices the
// battle time at which the card takes effect, so that they simulate the same battle.
class SyncPvpProcessor : public GameProcessor {
public:
  SyncPvpProcessor(ComponentLookup& lookup, IMatchConnection& connection);
  ~SyncPvpProcessor() override;

  void UseCard(const std::string& cardId, bool isEffect, bool usePosition, float position);
  void FinishBattle(bool won, const std::string& userKey);
  void Taunt(const std::string& tauntId);

  Event<> OnFinishSent;
  Event<> OnDesync;  // An event arrived too late.

protected:
  void Run(const RunContext& context, const EntitySet& selected) override;

private:
  struct ServerEvent {
    int64_t Time = 0;          // Battle time. The event takes effect in the first simulation step that ends after it.
    bool IsRightSide = false;  // True if the event is about the summoner on the right. The same on both devices.
    std::string Taunt;
    std::string CardId;
    float Position = 0;
    bool UsePosition = false;
    bool IsEffect = false;
    FIELDS(Named("time", Time), Named("enemy", IsRightSide), Named("taunt", Taunt), Named("cardId", CardId),
           Named("position", Position), Named("usePosition", UsePosition), Named("isEffect", IsEffect))
    IMatchConnection::Events Type = {};  // Not in FIELDS: it is sent separately.
    bool IsSpell() const { return UsePosition && IsEffect; }
  };
  void AddServerEvent(IMatchConnection::Events type, JsonView payload);
  void HandleServerEvent(const ServerEvent& event);
  void HandleUsedCard(const ServerEvent& event);
  static bool IsValidUse(const UnitStats& card, const ServerEvent& event);
  void OnGameOver(MissionRecord& record);

  IMatchConnection& connection;
  std::vector<ServerEvent> events;
};

}  // namespace Processors

}  // namespace App::Battle
