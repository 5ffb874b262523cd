#pragma once

#include <string>

#include "base/ref.h"

namespace App::Ui {

class ClansContentController;

// Where the details of a player or a clan were opened from. Determines which actions they offer.
enum class OpenFrom { CLANS, LEADERBOARDS };

// The parameters of "ClanInfoWindow".
struct ClanInfoData {
  std::string ClanKey;
  Ui::OpenFrom OpenFrom = OpenFrom::CLANS;
  Ref<ClansContentController> ClansCntr;  // The lobby's clan section, if the window was opened there.
};

}  // namespace App::Ui
