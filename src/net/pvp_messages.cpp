#include "net/pvp_messages.h"

#include "net/exact_name.h"

namespace App::Net::PvpServer {

namespace Api {

namespace {

std::string Write(std::string_view key, std::string_view name, const Json& payload) {
  return Json::Object({{key, name}, {"param", payload}}).Write();
}

template <class Message, class Type>
Message Read(const char* key, std::string_view text) {
  Json json = Json::Parse(text, "A message of the match");
  JsonView name = json[key];
  auto type = FindExactName<Type>(name.IsText() ? name.RawText() : "");
  if (!type)
    throw PvpServerException("Unknown " + std::string(key) + " found: " + (name.IsText() ? name.Text() : name.Write()));
  JsonView param = json["param"];
  if (!param.IsNull() && !param.IsObject())
    throw PvpServerException("Expected an object as param, found " + std::string(param.Describe()));
  return {*type, Json(param)};
}

}  // namespace

std::string PvpServerException::Serialize() const {
  return PvpServerEvent{PvpServerEvent::EventType::Error, Json::Object({{"message", what()}})}.Serialize();
}

std::string PvpServerAction::Serialize() const { return Write("action", NameOf(Type), Payload); }
PvpServerAction PvpServerAction::Deserialize(std::string_view text) {
  return Read<PvpServerAction, ActionType>("action", text);
}

std::string PvpServerEvent::Serialize() const { return Write("event", NameOf(Type), Payload); }
PvpServerEvent PvpServerEvent::Deserialize(std::string_view text) {
  return Read<PvpServerEvent, EventType>("event", text);
}

}  // namespace Api

Data::SyncPvpBattle::SyncPvpBattle(const Api::PvpServerEvent& event) {
  if (event.Type != Api::PvpServerEvent::EventType::BattleUpdated) {
    throw Error("You can only create battle from BattleUpdated event");
  }
  JsonView battle = event.Payload["battle"];
  if (!battle.IsObject()) throw JsonError("battle: expected an object, found " + std::string(battle.Describe()));
  ReadRecord(*this, battle, {.IsCaseSensitive = true});
  if (battle["envSetup"].Size() == 0) EnvSetup.reset();
}

}  // namespace App::Net::PvpServer

template <>
const ValueType& TypeOf<App::Net::PvpServer::Data::SyncPvpBattle::BattleState>() {
  static const App::Net::ExactName<App::Net::PvpServer::Data::SyncPvpBattle::BattleState> type;
  return type;
}
