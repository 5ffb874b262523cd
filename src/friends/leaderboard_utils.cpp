/*
 * Looks up a player by key and opens the details window with the server's answer. The work runs as
 * a coroutine, so ShowUserDetail returns before the window opens.
 */
#include "friends/leaderboard_utils.h"

#include "data/user.h"
#include "friends/user_details_window.h"
#include "kit/server_answer.h"
#include "net/net_actions.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/ui_manager.h"

namespace App::Ui {

// Takes the key by value, because a reference could dangle once the coroutine is suspended.
static Engine::Routine AskAndShow(std::string userKey) {
  const Lib::Ui::UiContext& context = Game();
  ServerAnswer<Net::Api::GetUserDetailsResponse> answer;
  Player().Actions->GetUserDetails(userKey, answer.Taker());
  co_await answer.Arrival();
  // An answer without details opens no window.
  if (!answer->Info) co_return;
  UserDetailsWindowController::Params params{.Info = *answer->Info, .OpenFrom = OpenFrom::LEADERBOARDS};
  context.WindowManager->OpenWindow(KvUiConfig::Window::UserDetailsWindow, params);
}

void LeaderboardUtils::ShowUserDetail(const std::string& userKey) {
  Engine::Run(Lib::Ui::UiManager::Current(), AskAndShow(userKey));
}

}  // namespace App::Ui
