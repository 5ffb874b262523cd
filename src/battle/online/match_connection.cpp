#include "battle/online/match_connection.h"

namespace App::Battle {

using Net::PvpServer::Api::PvpServerAction;
using Net::PvpServer::Api::PvpServerEvent;

MatchConnection::MatchConnection(Net::PvpServerConnection& session) : connection(&session) {
  auto forward = [&](EventType type, Events forwardedAs) {
    handlers.emplace_back(type, session.SetHandler(type, [this, forwardedAs](const PvpServerEvent& event) {
      OnEvent(forwardedAs, event.Payload);
    }));
  };
  forward(EventType::Taunt, Events::Taunt);
  forward(EventType::Disconnected, Events::Disconnected);
  forward(EventType::UsedCard, Events::UsedCard);
  handlers.emplace_back(EventType::BattleUpdated,
                        session.SetHandler(EventType::BattleUpdated, [this](const PvpServerEvent& event) {
                          using Battle = Net::PvpServer::Data::SyncPvpBattle;
                          if (Battle(event).State == Battle::BattleState::Cancelled) OnEvent(Events::Cancelled, {});
                        }));
}

MatchConnection::~MatchConnection() {
  if (!connection) return;
  for (auto [type, handler] : handlers) connection->RemoveHandler(type, handler);
}

void MatchConnection::Perform(Actions action, Json payload) {
  using enum PvpServerAction::ActionType;
  static constexpr PvpServerAction::ActionType actionTypes[] = {Taunt, Finish, UseCard, SendRecord};
  if (connection) connection->Perform({actionTypes[size_t(action)], std::move(payload)});
}

}  // namespace App::Battle
