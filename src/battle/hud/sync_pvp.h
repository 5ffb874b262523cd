#pragma once

#include <string>

#include "battle/view/battle_session.h"

namespace App::Ui {

// Monitors the connection during a real-time match. If the connection is lost or the match is cancelled, informs the
// player and returns to the arena. Does nothing in other battles.
class SyncPvpController final : public Tracked {
public:
  void Init(Vis::IBattleSession& session);
  void UnregisterCallbacks();

private:
  void OnDisconnected();
  void OnCanceled(const std::string& msgId);
  void Leave(const std::string& titleId, const std::string& textId);

  Vis::IBattleSession* battleSession = nullptr;  // Only set in real-time matches.
  Subscription updateSubscription = {};
  bool hasWinner = false;  // Whether the server has reported a winner.
  bool isLeaving = false;
};

}  // namespace App::Ui
