#pragma once

#include "battle/view/battle_session.h"
#include "engine/core/component_class.h"

namespace App::Vis {

// Handles the end of a battle: reports the result to the server, and then leads the player through the result and
// reward windows back to the lobby. Belongs to the same object as the battle's session.
class FinishBattleFlowResolver final : public Engine::Component, public IBattleEnd {
public:
  void Send(std::shared_ptr<PostBattleModel> battle) override;
  void BattleFinished(ResultStatus status, std::shared_ptr<PostBattleModel> battle) override;

private:
  using Result = std::shared_ptr<const BattleResult>;

  // If the server couldn't confirm the result, shows a message that leads back to the lobby, and returns true.
  static bool LeaveUnconfirmedBattle(const BattleResult& result);
  void ShowPostBattle(const Result& result);
  void ClassicContinue(const Result& result);
  void PostBattleContinue(const Result& result);
  void ClassicEventContinue(const Result& result);
  void OpenChest(const Result& result);
};

}  // namespace App::Vis
