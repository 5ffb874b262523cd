/*
 * Compares a bundle's download group with the group that the player's progress has opened. Both
 * are worked out anew on each call, so a mission win takes effect at the next check.
 */
#include "progress/download_groups.h"

#include "data/globals.h"
#include "data/user.h"
#include "net/session.h"
#include "ui/game.h"
#include "ui/ui_manager.h"

namespace App {

int DownloadGroupResolver::ActiveGroup() const {
  Ref<const Usr::User> player = Game().User;
  Ref<Lib::Ui::ITutorial> tutorial = Game().UiManager->Tutorial;
  // A missing user or tutorial counts as an unfinished tutorial, which leaves group 0 open.
  if (!player || !tutorial || !tutorial->IsTutV3Finished()) return 0;
  return player->IsMissionFinished(player->Data.Globals.AssetBundlesCheck) ? 1 : 0;
}

int DownloadGroupResolver::GroupOf(const std::string& bundleName) const {
  const Lib::Res::Ab::AssetBundleExternalInfo* info =
      bundles->AssetBundleExternalInfo().Find(Extensions::ToLower(bundleName));
  return info ? info->DownloadGroup : 0;
}

bool AssetBundleConditionFinishedMissions::CanContactAssetServer(const Net::Session& session) const {
  return session.User && session.User->IsMissionFinished(missionId);
}

}  // namespace App
