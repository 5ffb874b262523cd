/*
 * Fetches a user's details by key, with input locked during the request, and passes them to the
 * details window marked as opened from the leaderboards.
 */
#include "social/leaderboard_utils.h"

#include "data/user.h"
#include "net/account_actions.h"
#include "social/user_details_window.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/window_manager.h"
#include "ui_common/input_lock.h"

namespace App::Ui {

void LeaderboardUtils::ShowUserDetail(const std::string& userKey) {
  auto openWindow = [](const Net::Api::GetUserDetailsResponse& response) {
    // Without Info there is nothing to show and nothing to dereference below.
    if (!response.Info) return;
    UserDetailsWindowController::Params params{.Info = *response.Info, .OpenFrom = OpenFrom::LEADERBOARDS};
    Game().WindowManager->OpenWindow(KvUiConfig::Window::UserDetailsWindow, params);
  };
  Player().Actions->Accounts->GetUserDetails(userKey, WithInputLock(openWindow));
}

}  // namespace App::Ui
