#pragma once

#include <string>

#include "base/ref.h"

namespace App::Ui {

class ClansContentController;

// From where somebody looks at a player or a clan. It decides what they can do there.
enum class OpenFrom { CLANS, LEADERBOARDS };

// What "ClanInfoWindow" gets: which clan it shows.
struct ClanInfoData {
  std::string ClanKey;
  Ui::OpenFrom OpenFrom = OpenFrom::CLANS;
  Ref<ClansContentController> ClansCntr;  // The lobby's section of clans, when it was opened from there.
};

}  // namespace App::Ui
