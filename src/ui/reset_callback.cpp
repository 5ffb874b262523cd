/*
 * Clears the session's store, resets the tutorial if there is one, and then deletes a fixed list
 * of keys from the saved settings.
 */
#include "ui/reset_callback.h"

#include "net/session.h"
#include "ui/ui_manager.h"

namespace App {

void ResetCallback::Do(const Lib::Ui::UiContext& context) {
  context.Session->Store.Clean();
  if (Ref<Lib::Ui::ITutorial> tutorial = context.UiManager->Tutorial) tutorial->Reset();
  DeleteSavedData(*context.DataSaver);
}

// Needs only the settings, so it also works without a UiContext. Keys that aren't listed are kept.
void ResetCallback::DeleteSavedData(Engine::Settings& dataSaver) {
  for (const char* key :
       {"LastPlayedAnimMission", "LastFinishedMission", "SelectedMission", "UnlockFinishButtonAnimationPlayed",
        "RegionIntroduction", "LeagueReward", "SeenChangeName", "seenQuests", "NewUnits", "BattlesPlayedCount",
        "seenInboxMsg", "seenEventMsg", "SeenSyncPvpInfo", "LastAnimFinshedChapter", "GdprAgreed", "Gdpr2Agreed",
        "GdprTimestamp", "GdprServerTimestamp"}) {
    dataSaver.DeleteKey(key);
  }
  dataSaver.Flush();
}

}  // namespace App
