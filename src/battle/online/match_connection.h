#pragma once

#include "battle/sim/sync_pvp.h"
#include "net/pvp_server_connection.h"

namespace App::Battle {

// Lets a battle speak over the line that the session holds to the battle server. Make it when the match has started:
// connecting anew forgets who listened.
class MatchConnection final : public IMatchConnection {
public:
  explicit MatchConnection(Net::PvpServerConnection& connection);
  ~MatchConnection();

  void Perform(Actions action, Json payload) override;

private:
  using EventType = Net::PvpServerConnection::EventType;
  Ref<Net::PvpServerConnection> connection;  // The session may end first.
  std::vector<std::pair<EventType, Subscription>> handlers;
};

}  // namespace App::Battle
