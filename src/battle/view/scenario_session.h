#pragma once

#include <memory>

#include "battle/scenario/scenario.h"
#include "battle/view/session.h"

namespace App::Vis {

// Plays a battle told by a file in the scenes of battles, for whoever wants to see it: without a server, and without
// telling anybody. In the end it says who won, and begins anew.
class ScenarioSession final : public BattleSession, public IBattleEnd {
public:
  static inline std::shared_ptr<const Battle::Scenario> Scenario;  // What all of them play.

  ScenarioSession();
  ~ScenarioSession() override;
  Ref<IBattleEnd> BattleEnd() const override;
  void Send(std::shared_ptr<PostBattleModel>) override {}
  void BattleFinished(ResultStatus status, std::shared_ptr<PostBattleModel> battle) override;

private:
  struct Guest;  // The left player, as the screens want to know them.
  bool IsChosen() const override { return true; }
  Choice Choose() override;
  void Prepare(Battle::BattleHost& host) override;
  void Feed(int elapsedTimeMs) override;

  std::unique_ptr<Guest> guest;
  std::unique_ptr<Battle::ScenarioCommands> commands;
};

}  // namespace App::Vis
