#pragma once

#include <string>

#include "battle/screens/versus_model.h"
#include "battle/view/battle_session.h"

namespace App::Ui {

// The way into a fight, for every screen that offers one: each opens the versus window, from where the player starts
// it.
namespace VersusWindowLauncher {
void LaunchForPveBattle(const std::string& missionId);
void LaunchForMapPvpBattle(const std::string& missionId, const Net::Api::GetPvpCandidateResponse& reply);
void LaunchForArenaBattle(const Net::Api::GetPvpCandidateResponse& reply);
void LaunchForEventBattle(const std::string& eventId, const std::string& missionId);
void LaunchForEventBattle(const std::string& eventId, const Net::Api::GetPvpCandidateResponse& reply);
void LaunchForSyncPvP(const Net::PvpServer::Data::SyncPvpBattle& match, bool isPlayer2);

bool CheckOpponent(const Net::Api::GetPvpCandidateResponse& reply);  // Else it tells that nobody was found.
void Rematch(const Vis::PostBattleModel& lost);  // The same mission; on the map against another player who waits there.
}  // namespace VersusWindowLauncher

// The way out of a real-time match that fails before it has begun.
namespace VersusSyncHelper {
void QuitBattle(Ref<Vis::IBattleSession> battleSession);  // None as long as no battle is being loaded.
}

}  // namespace App::Ui
