/*
 * Translates between a battle and the battle server: handlers registered in the constructor turn
 * server events into battle events, and Perform sends the battle's actions the other way.
 */
#include "battle/online/match_connection.h"

namespace App::Battle {

using Net::PvpServer::Api::PvpServerAction;
using Net::PvpServer::Api::PvpServerEvent;

MatchConnection::MatchConnection(Net::PvpServerConnection& newConnection) : connection(&newConnection) {
  auto subscribe = [&](EventType type, auto handler) {
    // The type is stored as well, because RemoveHandler needs it together with the subscription.
    subscriptions.emplace_back(type, newConnection.SetHandler(type, std::move(handler)));
  };
  auto forward = [&](EventType type, Events battleEvent) {
    subscribe(type, [this, battleEvent](const PvpServerEvent& event) { OnEvent(battleEvent, event.Payload); });
  };
  forward(EventType::Taunt, Events::Taunt);
  forward(EventType::Disconnected, Events::Disconnected);
  forward(EventType::UsedCard, Events::UsedCard);
  subscribe(EventType::BattleUpdated, [this](const PvpServerEvent& event) {
    using Battle = Net::PvpServer::Data::SyncPvpBattle;
    // Other states are ignored. A cancellation reaches the battle without a payload.
    if (Battle(event).State == Battle::BattleState::Cancelled) OnEvent(Events::Cancelled, {});
  });
}

MatchConnection::~MatchConnection() {
  if (!connection) return;
  // The handlers capture `this`, so they must not outlive this object.
  for (auto [type, subscription] : subscriptions) connection->RemoveHandler(type, subscription);
}

// The action's value is the index into the table below. Without a connection, the action is
// dropped.
void MatchConnection::Perform(Actions action, Json payload) {
  using enum PvpServerAction::ActionType;
  // In the order of IMatchConnection::Actions.
  static constexpr PvpServerAction::ActionType actionTypes[] = {Taunt, Finish, UseCard, SendRecord};
  if (connection) connection->Perform({actionTypes[size_t(action)], std::move(payload)});
}

}  // namespace App::Battle
