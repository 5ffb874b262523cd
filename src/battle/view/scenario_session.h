#pragma once

#include <memory>

#include "battle/scenario/scenario.h"
#include "battle/view/session.h"

namespace App::Vis {

// Plays a scenario in a normal battle scene, but without a server. Shows the result at the end and then restarts the
// battle.
class ScenarioSession final : public BattleSession, public IBattleEnd {
public:
  static inline std::shared_ptr<const Battle::Scenario> Scenario;  // The battle to play.

  ScenarioSession();
  ~ScenarioSession() override;
  Ref<IBattleEnd> BattleEndHandler() const override;
  void Send(std::shared_ptr<PostBattleModel>) override {}
  void BattleFinished(ResultStatus status, std::shared_ptr<PostBattleModel> battle) override;

private:
  struct FakeUser;  // The left player, for screens that need a Usr::User.
  bool HasBattleSetup() const override { return true; }
  BattleSetup LoadBattleSetup() override;
  void Prepare(Battle::BattleHost& host) override;
  void UpdateLogic(int elapsedTimeMs) override;

  std::unique_ptr<FakeUser> fakeUser;
  std::unique_ptr<Battle::ScenarioCommands> commands;
};

}  // namespace App::Vis
