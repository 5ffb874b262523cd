/*
 * A clan key alone is enough. Only players without one need to meet the requirement from the
 * globals.
 */
#include "progress/clans_utils.h"

#include "data/globals.h"
#include "data/user.h"

namespace App {

bool Ui::IsClanUnlocked(const Usr::User& player) {
  return !player.Profile.ClanKey.empty() ||
         player.Data.Utils.FulFillRequirements(player.Data.Globals.ClanLockedLevelOrMission, player);
}

}  // namespace App
