#pragma once

#include <optional>

#include "base/event.h"
#include "engine/core/coroutine.h"
#include "net/clan_actions.h"

namespace App::Ui {

// Follows a clan's chat. Once a second it asks for the chat's mark, a mere number, and only when that has changed for
// the whole chat.
class ClanChat : public Tracked {
public:
  using Messages = std::vector<Net::Api::ClanChatMessage>;

  explicit ClanChat(Engine::Component& owner) : owner(owner) {}  // It polls for as long as that one lives.

  ::Event<const Messages&> OnMessagesUpdate;
  ::Event<> OnNews;  // In the chat or about the clan itself: who is in it, what they have won, its flag.
  ::Event<const Net::Api::Clan&> OnConnectedToClan;
  ::Event<> OnDisconnectedFromClan;

  void ConnectToClan(const Net::Api::Clan& clan);  // Again to the same one brings its news at once.
  void DisconnectFromClan();
  void StopPolling();  // Nobody looks at it.
  void RefreshChat();

private:
  Engine::Coroutine Polling();

  Engine::Component& owner;
  std::string currentClan;  // Its key; empty for none.
  int64_t chatLastUpdatedTimestamp = 0;
  bool hasNews = false;        // On their way.
  double lastRequestTime = 0;  // For the whole chat: by that the others see who is there.
  Engine::CoroutineHandle polling;
};

}  // namespace App::Ui
