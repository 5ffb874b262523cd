#pragma once

#include <optional>

#include "base/event.h"
#include "engine/core/coroutine.h"
#include "net/clan_actions.h"

namespace App::Ui {

// Keeps a clan's chat up to date. Once a second, polls the server for the time of the last change, and downloads the
// whole chat if it has changed.
class ClanChat : public Tracked {
public:
  using Messages = std::vector<Net::Api::ClanChatMessage>;

  explicit ClanChat(Engine::Component& owner) : owner(owner) {}  // Polling ends when the owner is destroyed.

  ::Event<const Messages&> OnMessagesUpdate;
  // Sent after the chat has changed. The clan may have changed, too, for example its members, trophies or flag.
  ::Event<> OnChatChanged;
  ::Event<const Net::Api::Clan&> OnConnectedToClan;
  ::Event<> OnDisconnectedFromClan;

  // Downloads the clan's chat and keeps it up to date from then on. If already connected to the clan, downloads its
  // chat again immediately.
  void ConnectToClan(const Net::Api::Clan& clan);
  void DisconnectFromClan();
  void StopPolling();  // Stops updating the chat until ConnectToClan is called again.
  void RefreshChat();

private:
  Engine::Coroutine Polling();

  Engine::Component& owner;
  std::string currentClan;  // The clan's key, or empty if not connected.
  int64_t chatLastUpdatedTimestamp = 0;
  bool hasChanged = false;  // True from when a change is detected until the chat has been downloaded.
  // When the whole chat was last requested. It is requested every few minutes even if nothing has changed, so that
  // other members see that the player is online.
  double lastRequestTime = 0;
  Engine::CoroutineHandle polling;
};

}  // namespace App::Ui
