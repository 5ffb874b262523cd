#pragma once

#include <string>

#include "base/ref.h"

namespace App::Ui {

class ClansContentController;

// Where the details window of a player or clan was opened from. Determines which actions it offers.
enum class OpenFrom { CLANS, LEADERBOARDS };

// The parameters of "ClanInfoWindow".
struct ClanInfoData {
  std::string ClanKey;
  Ui::OpenFrom OpenFrom = OpenFrom::CLANS;
  Ref<ClansContentController> ClansCntr;  // The lobby's clan section, if the window was opened there.
};

}  // namespace App::Ui
