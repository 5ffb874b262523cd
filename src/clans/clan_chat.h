#pragma once

#include <optional>

#include "base/event.h"
#include "engine/core/coroutine.h"
#include "net/clan_actions.h"

namespace App::Ui {

// Keeps a clan's chat up to date. Once a second, asks the server when the chat was last changed, and downloads the
// whole chat if there has been a change.
class ClanChat : public Tracked {
public:
  using Messages = std::vector<Net::Api::ClanChatMessage>;

  explicit ClanChat(Engine::Component& owner) : owner(owner) {}  // Polling ends when the owner is destroyed.

  ::Event<const Messages&> OnMessagesUpdate;
  // Sent after the chat has changed. The clan may have changed, too, for example its members, trophies or flag.
  ::Event<> OnChatChanged;
  ::Event<const Net::Api::Clan&> OnConnectedToClan;
  ::Event<> OnDisconnectedFromClan;

  // Starts to update the chat of this clan. If already connected to it, downloads its chat again immediately.
  void ConnectToClan(const Net::Api::Clan& clan);
  void DisconnectFromClan();
  void StopPolling();  // Stops updating the chat until ConnectToClan is called again.
  void RefreshChat();

private:
  Engine::Coroutine Polling();

  Engine::Component& owner;
  std::string currentClan;  // The clan's key, or empty if not connected.
  int64_t chatLastUpdatedTimestamp = 0;
  bool hasChanged = false;  // A change was noticed, and the new messages are being downloaded.
  // When the whole chat was last requested. It is requested every few minutes even without a change, so that other
  // members see that the player is online.
  double lastRequestTime = 0;
  Engine::CoroutineHandle polling;
};

}  // namespace App::Ui
