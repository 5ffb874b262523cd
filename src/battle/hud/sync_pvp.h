#pragma once

#include <string>

#include "battle/view/battle_session.h"

namespace App::Ui {

// Watches over the line of a real-time match: when it breaks, or the match is called off, it tells the player and leads
// back to the arena. In other battles it does nothing.
class SyncPvpController final : public Tracked {
public:
  void Init(Vis::IBattleSession& session);
  void UnregisterCallbacks();

private:
  void OnDisconnected();
  void OnCanceled(const std::string& msgId);
  void Leave(const std::string& titleId, const std::string& textId);

  Vis::IBattleSession* battleSession = nullptr;  // Of a match.
  Subscription update = {};
  bool hasWinner = false;  // As the server says.
  bool isLeaving = false;
};

}  // namespace App::Ui
