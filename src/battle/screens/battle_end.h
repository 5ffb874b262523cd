#pragma once

#include "battle/view/battle_session.h"
#include "engine/core/component_class.h"

namespace App::Vis {

// What follows a battle, on the object of its session: the server hears of it, and then one window leads to the next,
// from the result over what was won back to the lobby.
class FinishBattleFlowResolver final : public Engine::Component, public IBattleEnd {
public:
  void Send(std::shared_ptr<PostBattleModel> battle) override;
  void BattleFinished(ResultStatus status, std::shared_ptr<PostBattleModel> battle) override;

private:
  using Result = std::shared_ptr<const BattleResult>;

  void ShowPostBattle(const Result& result);
  void ClassicContinue(const Result& result);
  void PostBattleContinue(const Result& result);
  void ClassicEventContinue(const Result& result);
  void OpenChest(const Result& result);
};

}  // namespace App::Vis
