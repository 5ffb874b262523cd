/*
 * Converts match messages between their JSON text and typed actions, events and battle states.
 * Actions and events share one layout, an object with the type's name under "action" or "event"
 * and the data under "param", so both go through WriteMessage and ReadMessage. A BattleUpdated
 * event can then be turned into a SyncPvpBattle, whose state is read by its exact name.
 */
#include "net/pvp_messages.h"

#include "net/exact_name.h"

namespace App::Net::PvpServer {

namespace Api {

namespace {

std::string WriteMessage(std::string_view typeKey, std::string_view typeName, const Json& payload) {
  return Json::Object({{typeKey, typeName}, {"param", payload}}).Write();
}

template <class Message, class Type>
Message ReadMessage(const char* typeKey, std::string_view text) {
  Json json = Json::Parse(text, "A message of the match");
  JsonView typeName = json[typeKey];
  // A type that isn't text becomes "", which matches no name and leads to the same error as an
  // unknown one. Case matters: "ping" isn't Ping.
  auto type = FindExactName<Type>(typeName.IsText() ? typeName.RawText() : "");
  if (!type)
    throw PvpServerException("Unknown " + std::string(typeKey) +
                             " found: " + (typeName.IsText() ? typeName.Text() : typeName.Write()));
  // Null is accepted, for messages without data.
  JsonView param = json["param"];
  if (!param.IsNull() && !param.IsObject())
    throw PvpServerException("Expected an object as param, found " + std::string(param.Describe()));
  // Copies the data into a Json of its own, because `param` is only a view into the local `json`.
  return {*type, Json(param)};
}

}  // namespace

std::string PvpServerException::Serialize() const {
  // The text goes under "message", where PvpServerConnection's Error handler looks for it.
  return PvpServerEvent{PvpServerEvent::EventType::Error, Json::Object({{"message", what()}})}.Serialize();
}

std::string PvpServerAction::Serialize() const { return WriteMessage("action", NameOf(Type), Payload); }
PvpServerAction PvpServerAction::Deserialize(std::string_view text) {
  return ReadMessage<PvpServerAction, ActionType>("action", text);
}

std::string PvpServerEvent::Serialize() const { return WriteMessage("event", NameOf(Type), Payload); }
PvpServerEvent PvpServerEvent::Deserialize(std::string_view text) {
  return ReadMessage<PvpServerEvent, EventType>("event", text);
}

}  // namespace Api

Data::SyncPvpBattle::SyncPvpBattle(const Api::PvpServerEvent& event) {
  if (event.Type != Api::PvpServerEvent::EventType::BattleUpdated) {
    throw Error("You can only create battle from BattleUpdated event");
  }
  JsonView battle = event.Payload["battle"];
  // Checked before reading, so that the error names the member and what was found instead.
  if (!battle.IsObject()) throw JsonError("battle: expected an object, found " + std::string(battle.Describe()));
  ReadRecord(*this, battle, {.IsCaseSensitive = true});
  if (battle["envSetup"].Size() == 0) EnvSetup.reset();  // Treat an empty object as if the member were missing.
}

}  // namespace App::Net::PvpServer

template <>
const ValueType& TypeOf<App::Net::PvpServer::Data::SyncPvpBattle::BattleState>() {
  // Created on first use and kept until the program ends, so the returned reference stays valid.
  static const App::Net::ExactName<App::Net::PvpServer::Data::SyncPvpBattle::BattleState> type;
  return type;
}
