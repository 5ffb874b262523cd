#pragma once

#include <string>

#include "battle/screens/versus_model.h"
#include "battle/view/battle_session.h"

namespace App::Ui {

// Opens the versus window, where the player can start the battle. Used by screens that offer battles.
namespace VersusWindowLauncher {
void LaunchForPveBattle(const std::string& missionId);
void LaunchForMapPvpBattle(const std::string& missionId, const Net::Api::GetPvpCandidateResponse& reply);
void LaunchForArenaBattle(const Net::Api::GetPvpCandidateResponse& reply);
void LaunchForEventBattle(const std::string& eventId, const std::string& missionId);
void LaunchForEventBattle(const std::string& eventId, const Net::Api::GetPvpCandidateResponse& reply);
void LaunchForSyncPvP(const Net::PvpServer::Data::SyncPvpBattle& match, bool isPlayer2);

// If there is no opponent, shows a message and returns false.
bool CheckOpponent(const Net::Api::GetPvpCandidateResponse& reply);
// Repeats the mission. If the opponent was another player on the map, asks the server for an opponent again.
void Rematch(const Vis::PostBattleModel& lost);
}  // namespace VersusWindowLauncher

// For real-time matches that fail before they start.
namespace VersusSyncHelper {
void QuitBattle(Ref<Vis::IBattleSession> battleSession);  // `battleSession` is null if no battle scene has been loaded.
}

}  // namespace App::Ui
