#pragma once

#include <memory>
#include <string>

#include "battle/online/match_connection.h"
#include "battle/view/battle_session.h"
#include "battle/view/session_scheduler.h"
#include "data/custom_settings.h"
#include "engine/core/coroutine.h"
#include "framework/behaviour_god.h"
#include "ui/event.h"

namespace App::Vis {

// Runs one battle in the scene "Game" or "GameRandomDeck": loads it step by step, updates it every frame, and ends it
// when the scene is closed.
class BattleSession : public Core::BehaviourGod, public IBattleSession {
public:
  BattleSession();
  ~BattleSession() override;

  const Db::Mission* CurrentMission() const override { return setup.Mission; }
  Battle::BattleLogic* BattleLogic() const override { return battleLogic.get(); }
  Vis::BattleVisual* BattleVisual() const override { return battleVisual.get(); }
  Vis::BattleCache* BattleCache() const override { return battleCache.Get(); }
  const Battle::BattleConfig* BattleConfig() const override;
  const Db::CustomSettings* BattleCustomSettings() const override { return setup.Config ? &setup.Settings : nullptr; }
  std::shared_ptr<PreBattleModel> BattleParams() const override { return setup.Params; }
  Battle::BattleModes BattleMode() const override {
    return setup.Params ? setup.Params->Mode : Battle::BattleModes::Pve;
  }
  BattleSessionScheduler& BattleScheduler() override { return scheduler; }
  float BattleSpeedCoef() const override { return battleSpeedCoef * debugSpeed; }

  void StartBattle() override;
  void Pause(bool logicOnly) override;
  bool IsPaused() const override { return isPaused; }
  void Resume() override;
  void Quit() override;
  void QuitEventBattle() override;
  Ref<IBattleEnd> BattleEndHandler() const override;
  void SetAutoplay(bool enable) override;
  void SetBattleSpeed(float speed) override;
  // Multiplies the battle speed by a factor, for testing. Unlike a speed set with SetBattleSpeed, the factor stays in
  // effect after a pause.
  void SetDebugSpeed(float factor);

  void Created() override;
  void Frame() override;
  void Destroyed() override;
  void Quitting() override { isQuitting = true; }

protected:
  // The battle to play, with its rules.
  struct BattleSetup {
    std::shared_ptr<PreBattleModel> Params;
    const Db::Mission* Mission = nullptr;
    Db::CustomSettings Settings;
    std::unique_ptr<Battle::BattleConfig> Config;
  };

  // Subclasses override these to play other battles.
  virtual bool HasBattleSetup() const;  // Returns true once the battle to play has been chosen.
  virtual BattleSetup LoadBattleSetup();
  virtual void Prepare(Battle::BattleHost& host);  // Adds the services and settings that this kind of battle needs.
  virtual void UpdateLogic(int elapsedTimeMs);
  virtual void LeaveToLobby();  // Called if the battle can't be loaded, or is aborted because it takes too long.
  // Subclasses that own the game database have to call this in their destructors, so that the battle is destroyed
  // before the records that it refers to.
  void ReleaseBattle();

private:
  void OnEvent(const Lib::Ui::Evt::Event& event);
  Engine::Coroutine Load();
  void CheckHud() const;
  void CreateLogic();
  void ReportMatchToAnalytics();  // Call this after InitEntities, which connects the simulation to the match.
  void OnLoaded(double loadTime);
  void OnFailed(const std::string& reason);

  int64_t MillisecondsSinceStart() const;
  int ElapsedMilliseconds() const;  // Battle time since the last frame.
  float GetMissionSpeed() const;
  void EndAfterTimeLimit();

  BattleSetup setup;
  BattleSessionScheduler scheduler;
  std::unique_ptr<Vis::BattleVisual> battleVisual;
  std::unique_ptr<Battle::MatchConnection> match;
  std::unique_ptr<Battle::BattleLogic> battleLogic;
  Ref<Vis::BattleCache> battleCache;
  float battleSpeedCoef = 1;
  float debugSpeed = 1;
  double battleStartTime = 0;  // Measured with Clock::RealSeconds, because the player can change the device's time.
  bool isRunning = false;      // True from StartBattle until the scene is closed.
  bool isPaused = false;
  bool pvpBattleTimeElapsed = false;
  bool isQuitting = false;
};

}  // namespace App::Vis
