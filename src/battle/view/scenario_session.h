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
  Ref<IBattleEnd> BattleEndHandler() const override;
  void Send(std::shared_ptr<PostBattleModel>) override {}
  void BattleFinished(ResultStatus status, std::shared_ptr<PostBattleModel> battle) override;

private:
  struct FakeUser;  // The left player, as the screens want to know them.
  bool HasBattleSetup() const override { return true; }
  BattleSetup LoadBattleSetup() override;
  void Prepare(Battle::BattleHost& host) override;
  void UpdateLogic(int elapsedTimeMs) override;

  std::unique_ptr<FakeUser> fakeUser;
  std::unique_ptr<Battle::ScenarioCommands> commands;
};

}  // namespace App::Vis
