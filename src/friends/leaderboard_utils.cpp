#include "friends/leaderboard_utils.h"

#include "data/user.h"
#include "friends/user_details_window.h"
#include "net/net_actions.h"
#include "ui/kv_ui_config.h"
#include "ui/ui_manager.h"

namespace App::Ui {

void LeaderboardUtils::ShowUserDetail(const std::string& userKey) {
  Ref<Lib::Ui::UiManager> ui = Lib::Ui::UiManager::Current();
  ui->ShowNetActionLoading(false);
  ui->Context.User->Actions->GetUserDetails(userKey, [ui](const Net::Api::GetUserDetailsResponse& response) {
    if (!ui) return;
    if (response.Info) {
      UserDetailsWindowController::Params params{.Info = *response.Info, .OpenFrom = OpenFrom::LEADERBOARDS};
      ui->WindowManager.OpenWindow(KvUiConfig::Window::UserDetailsWindow, params, {.AddBg = true});
    }
    ui->HideNetActionLoading();
  });
}

}  // namespace App::Ui
