#pragma once

#include <optional>
#include <string>

#include "data/mission_records.h"
#include "data/user_info.h"

// The messages that the players of a real-time match exchange with the battle server. Each message is a JSON object.
namespace App::Net::PvpServer {

namespace Api {

class PvpServerException : public Error {
public:
  using Error::Error;
  std::string Serialize() const;  // Returns the Error event that reports this exception to a player.
};

struct PvpServerAction {
  enum class ActionType { Ready, Ping, Taunt, Finish, UseCard, SendRecord };

  ActionType Type = ActionType::Ready;
  Json Payload;

  std::string Serialize() const;
  static PvpServerAction Deserialize(std::string_view text);
};
ENUM_NAMES(PvpServerAction::ActionType, Ready, Ping, Taunt, Finish, UseCard, SendRecord)

struct PvpServerEvent {
  enum class EventType { Connected, Disconnected, BattleUpdated, Error, Pinged, Taunt, UsedCard };

  EventType Type = EventType::Connected;
  Json Payload;

  std::string Serialize() const;
  static PvpServerEvent Deserialize(std::string_view text);
};
ENUM_NAMES(PvpServerEvent::EventType, Connected, Disconnected, BattleUpdated, Error, Pinged, Taunt, UsedCard)

}  // namespace Api

namespace Data {

// The state of a match, as sent by the server to both players.
struct SyncPvpBattle {
  enum class BattleState { Open, Filled, Started, Finished, Cancelled };
  struct MissionSetup : Db::MissionEnvSetup {
    std::string MissionTemplate;
    FIELDS_WITH_BASE(Db::MissionEnvSetup, Named("missionTemplate", MissionTemplate))
  };

  std::string Key;
  int Seed = 0;  // The same for both players, so that they see the same battle.
  std::optional<MissionSetup> EnvSetup;
  std::optional<Usr::Data::UserInfo> Player1;
  std::optional<Usr::Data::UserInfo> Player2;  // Unset while the first player is waiting for an opponent.
  BattleState State = BattleState::Open;
  std::string Winner;  // The winner's key.
  FIELDS(Named("key", Key), Required("seed", Seed), Named("envSetup", EnvSetup), Named("player1", Player1),
         Named("player2", Player2), Required("state", State), Named("winnerKey", Winner))

  SyncPvpBattle() = default;
  explicit SyncPvpBattle(const Api::PvpServerEvent& event);  // Throws an Error for events other than BattleUpdated.
};
ENUM_NAMES(SyncPvpBattle::BattleState, Open, Filled, Started, Finished, Cancelled)

}  // namespace Data

}  // namespace App::Net::PvpServer

template <>
const ValueType& TypeOf<App::Net::PvpServer::Data::SyncPvpBattle::BattleState>();
