#pragma once

#include <string>

namespace App::Ui::LeaderboardUtils {

void ShowUserDetail(const std::string& userKey);  // Asks the server about that player, and opens their page.

}  // namespace App::Ui::LeaderboardUtils
