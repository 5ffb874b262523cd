/*
 * Turns each kind of battle offer into a VersusScreenModel and opens the versus window with it.
 * Launches that start from a server reply go through CheckOpponent first, so a reply without a
 * candidate ends in a message instead of a window. Rematch either launches the mission directly or
 * asks the server for a candidate and feeds the reply into the map launch. QuitBattle is the way
 * out of a real-time match that has failed.
 */
#include "battle/screens/versus_launcher.h"

#include "data/user.h"
#include "net/battle_actions.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/input_lock.h"
#include "ui_common/ui_message_box.h"

namespace App::Ui {

using Lib::Ui::UiManager;

namespace VersusWindowLauncher {

// The callback owns its model, so it doesn't depend on the caller's data, whenever it runs.
static void OpenVersusWindow(VersusScreenModel model) {
  WhenTeamIsSaved([model = std::move(model)] {
    UiManager::Current()->WindowManager.OpenWindow(KvUiConfig::Window::VersusWindow(), model);
  });
}

// Has to come before a map or arena model is built: those set IsPvp even without a candidate, and
// the versus window then dereferences the opponent.
bool CheckOpponent(const Net::Api::GetPvpCandidateResponse& reply) {
  if (!reply.Candidate) UiMessageBox::OpenMessage("", Lib::Ui::Translate("STR_NO_OPPONENT"));
  return reply.Candidate.has_value();
}

void LaunchForPveBattle(const std::string& missionId) {
  OpenVersusWindow(VersusScreenModel::CreateForPvEMission(missionId));
}
void LaunchForMapPvpBattle(const std::string& missionId, const Net::Api::GetPvpCandidateResponse& reply) {
  if (CheckOpponent(reply)) OpenVersusWindow(VersusScreenModel::CreateForPVPMission(missionId, reply));
}
void LaunchForArenaBattle(const Net::Api::GetPvpCandidateResponse& reply) {
  if (CheckOpponent(reply)) OpenVersusWindow(VersusScreenModel::CreateForArenaMission(reply));
}
void LaunchForEventBattle(const std::string& eventId, const std::string& missionId) {
  OpenVersusWindow(VersusScreenModel::CreateForEventMission(eventId, missionId));
}
void LaunchForEventBattle(const std::string& eventId, const Net::Api::GetPvpCandidateResponse& reply) {
  if (CheckOpponent(reply)) OpenVersusWindow(VersusScreenModel::CreateForEventMission(eventId, reply));
}
void LaunchForSyncPvP(const Net::PvpServer::Data::SyncPvpBattle& match, bool isPlayer2) {
  OpenVersusWindow(VersusScreenModel::CreateForSyncPvP(match, isPlayer2));
}

void Rematch(const Vis::PostBattleModel& lost) {
  if (lost.InputBattleParams->Mode != Battle::BattleModes::Pvp)
    return LaunchForPveBattle(lost.InputBattleParams->MissionId);
  std::string missionId = lost.BattleRecord.BattleId;  // On the map, a battle's ID is that of its mission.
  // Copies the ID, because `lost` may be gone by the time the reply arrives.
  auto openWindow = [missionId](const auto& reply) { LaunchForMapPvpBattle(missionId, reply); };
  Player().Actions->Battles->GetPvpCandidate("Map", /*refresh*/ false, missionId, /*map*/ true, /*adWatched*/ false,
                                             WithInputLock(openWindow));
}

}  // namespace VersusWindowLauncher

void VersusSyncHelper::QuitBattle(Ref<Vis::IBattleSession> battleSession) {
  // Comes before the null check, so that the window also closes if no battle scene was loaded.
  UiManager::Current()->WindowManager.CloseWindow(KvUiConfig::Window::VersusWindow());
  if (!battleSession) return;
  battleSession->Quit();
  SceneUtils::LoadSceneWithSplash("QxArena", /*skipFade*/ true);
}

}  // namespace App::Ui
