#include "ui_common/main_frame_handler.h"

#include <algorithm>
#include <tuple>

#include "common/experimentation.h"
#include "data/globals.h"
#include "data/user.h"
#include "engine/core/world.h"
#include "res/sound_manager.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/input_lock.h"
#include "ui_common/message_windows.h"
#include "ui_common/ui_message_box.h"

namespace App::Ui {

using Lib::Ui::MainFrameButton;
using Lib::Ui::MainFrameController;
using Lib::Ui::Translate;
using Lib::Ui::UiManager;

static void ShowMap(bool show) {
  if (Ref<IWorldMap> map = Engine::World::Current().Get<IWorldMap>(Engine::Include::Inactive)) map->Show(show);
}

// Returns a sort key: missions with a smaller key come earlier on the map.
static std::tuple<int, int, int> MapPosition(const Db::Mission& mission) {
  return {mission.League, mission.Tier, mission.Order};
}

// Returns the mission's number as players count it: along the path across the whole map, starting at 1.
static int MissionNumberOnMap(const Db::Data& data, const Db::Mission& mission) {
  int number = 1;
  for (const auto& [id, other] : data.Missions) {
    bool isOnPath = other.MissionType == Db::MissionTypes::MapMain || other.MissionType == Db::MissionTypes::MapPvp;
    bool isOnMap = other.Tier != 0;  // The first mission of the tutorial isn't.
    if (isOnPath && isOnMap && MapPosition(other) < MapPosition(mission)) number++;
  }
  return number;
}

static const Db::Mission* FirstMission(const Db::Data& data, const Db::Requirement& requirement) {
  return requirement.Missions.empty() ? nullptr : data.Missions.Find(requirement.Missions.front());
}

static std::string UnlockText(int missionNumber) {
  return Translate("STR_UNLOCK_AFTER_MISSION", {{"mission", std::to_string(missionNumber)}});
}

static void ShowLockedReason(const std::string& section) {
  Game().SoundManager->PlaySfx("LockedTap");
  const Db::Data& data = Player().Data;
  if (section == "Cards") {
    // This mission is in the first region, where a mission's order is also its number on the map.
    const Db::Mission* mission = FirstMission(data, data.Globals.PartyLockedLevelOrMission);
    UiMessageBox::OpenMessage(Translate("STR_LOCKED"), UnlockText(mission ? mission->Order : 0));
  } else if (section == "Clans") {
    const Db::Mission* mission = FirstMission(data, data.Globals.ClanLockedLevelOrMission);
    MessageParams params{Translate("STR_CLAN"), UnlockText(mission ? MissionNumberOnMap(data, *mission) : 0)};
    UiManager::Current()->WindowManager.OpenWindow(KvUiConfig::Window::ClanLockedWindow, params);
  } else if (section == "QxArena") {
    UiMessageBox::OpenArenaLockedDialog();
  }
}

static void ShowCards(MainFrameController& frame) {
  frame.OpenContent("CardsContent");
  ShowMap(false);
}

void KvMainFrameHandler::OnMainButtonSelected(MainFrameButton& button, MainFrameController& frame) {
  const std::string& section = button.Id();
  if (section == "Profile") {  // Opens a window instead of a section.
    UiManager::Current()->WindowManager.OpenWindow(KvUiConfig::Window::PlayerProfileWindow);
    return;
  }
  // If the button of one of these sections is locked, explain why. All other sections open even if their button is
  // locked, but then the button isn't selected.
  bool explainsHowToUnlock = section == "Cards" || section == "Clans" || section == "QxArena";
  if (!button.Interactable && explainsHowToUnlock) return ShowLockedReason(section);

  const auto& user = Game().User;
  if (section == "Cards" && user && user->IsWaitingForTeamUpdate) {
    frame.View->Select(button);
    return WhenTeamIsSaved(IfAlive(&frame, [&frame] { ShowCards(frame); }));
  }
  bool hasLandingScreen = user && user->HasFeature(Experimentation::LandingScreen);
  if (section == "Battle") frame.OpenContent(hasLandingScreen ? "PveContentLanding" : "PveContent");
  else frame.OpenContent(section + "Content");
  if (!button.Interactable) return;
  frame.View->Select(button);
  ShowMap(section == "Battle");
}

}  // namespace App::Ui
