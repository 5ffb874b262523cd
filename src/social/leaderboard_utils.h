#pragma once

#include <string>

namespace App::Ui::LeaderboardUtils {

// Requests the player's data from the server and opens "UserDetailsWindow".
void ShowUserDetail(const std::string& userKey);

}  // namespace App::Ui::LeaderboardUtils
