#include "clans/clan_chat.h"

#include <algorithm>
#include <charconv>
#include <utility>

#include "base/if_alive.h"
#include "clans/clans_handler.h"
#include "data/user.h"
#include "engine/core/frame_time.h"
#include "engine/system/clock.h"
#include "engine/system/http.h"
#include "engine/system/url.h"
#include "net/clan_actions.h"
#include "net/session.h"
#include "ui/game.h"
#include "ui/ui_manager.h"

namespace App::Ui {

using Lib::Ui::UiManager;

void ClanChat::ConnectToClan(const Net::Api::Clan& clan) {
  if (!currentClan.empty() && currentClan != clan.Key) DisconnectFromClan();
  currentClan = clan.Key;
  RefreshChat();
  if (!polling.IsRunning()) polling = Engine::Run(&owner, Polling());
  OnConnectedToClan(clan);
}

void ClanChat::DisconnectFromClan() {
  currentClan.clear();
  StopPolling();
  OnDisconnectedFromClan();
}

void ClanChat::StopPolling() { polling.Stop(); }

void ClanChat::RefreshChat() {
  lastRequestTime = Engine::Clock::RealSeconds();
  Player().Actions->Clans->GetClanChat(IfAlive(this, [this](const Net::Api::GetClanChatResponse& response) {
    if (currentClan.empty()) return;  // The player has left the clan in the meantime.
    if (!response.Success()) return ClansUtils::OnPlayerKickOutError();
    OnMessagesUpdate(response.Messages);
    chatLastUpdatedTimestamp = response.LastUpdateTimestamp;
    if (!hasChanged) return;  // Set by Polling.
    hasChanged = false;
    OnChatChanged();
  }));
}

// Parses the timestamp of the chat's last change. Returns 0 if the string isn't a number, so that the whole chat is
// requested once after a connection error.
static int64_t ParseTimestamp(std::string_view text) {
  constexpr auto whitespace = " \t\r\n";
  text.remove_prefix(std::min(text.find_first_not_of(whitespace), text.size()));
  text = text.substr(0, text.find_last_not_of(whitespace) + 1);
  if (text.starts_with("+")) text.remove_prefix(1);
  int64_t timestamp = 0;
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), timestamp);
  return error == std::errc() && end == text.data() + text.size() ? timestamp : 0;
}

Engine::Coroutine ClanChat::Polling() {
  constexpr float maxWait = 10, maxRefreshInterval = 240;  // In seconds.
  const Net::Services& services = Game().Session->Services;
  for (;;) {
    co_await Engine::Seconds(1);
    Engine::HttpRequest request{
        .Url = services.ServerController.Url + "/clanchatpolling?key=" + Engine::UrlEncode(currentClan),
        .IsIdempotent = true};
    std::shared_ptr<const Engine::HttpCall> call = services.Http.Start(std::move(request));
    for (float elapsed = 0; !call->IsDone && elapsed < maxWait; elapsed += Engine::Time.UnscaledStep)
      co_await Engine::NextFrame();
    // A timeout counts as a connection error: 0 differs from the last known time, so the chat is requested once.
    int64_t lastChangeTime = call->IsDone ? ParseTimestamp(call->Body) : 0;
    // Refresh the chat periodically even if it hasn't changed, so that other members see that the player is online.
    bool isRefreshDue = Engine::Clock::RealSeconds() - lastRequestTime >= maxRefreshInterval;
    if (lastChangeTime != chatLastUpdatedTimestamp) hasChanged = true;
    else if (!isRefreshDue) continue;
    chatLastUpdatedTimestamp = lastChangeTime;
    RefreshChat();
  }
}

}  // namespace App::Ui
