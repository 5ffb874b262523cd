#pragma once

#include "battle/sim/sync_pvp.h"
#include "net/pvp_server_connection.h"

namespace App::Battle {

// Connects a battle to the battle server through a PvpServerConnection. Create it after the connection has been
// established, because PvpServerConnection::Connect removes all handlers.
class MatchConnection final : public IMatchConnection {
public:
  explicit MatchConnection(Net::PvpServerConnection& connection);
  ~MatchConnection();

  void Perform(Actions action, Json payload) override;

private:
  using EventType = Net::PvpServerConnection::EventType;
  Ref<Net::PvpServerConnection> connection;  // Null if the session ended before the battle.
  std::vector<std::pair<EventType, Subscription>> subscriptions;
};

}  // namespace App::Battle
