#pragma once

#include <map>
#include <memory>
#include <string>

#include "battle/view/battle_session.h"
#include "battle/view/session_scheduler.h"
#include "data/custom_settings.h"
#include "data/data.h"
#include "engine/core/coroutine.h"
#include "figure/prototype.h"
#include "framework/behaviour_god.h"

namespace App::Vis {

// Settings for BattlePreviewSession. Part of the template "Prefabs/Cheat".
class Cheat final : public Engine::Component {
public:
  std::map<std::string, std::string> Values;
  FIELDS(Values)
  bool HasKey(const std::string& key) const { return Values.contains(key); }
  const std::string& GetValue(const std::string& key) const;  // Throws an Error if there is no such key.
};

// Shows bodies on a battlefield without a battle: nobody fights, and no battle time passes. The Cheat component defines
// the environment ("Env") and the length of the field ("Length").
class BattlePreviewSession final : public Core::BehaviourGod, public IBattleSession {
public:
  BattlePreviewSession();
  ~BattlePreviewSession() override;

  // Don't call AddUnit or AddCharacter until IsReady returns true.
  bool IsReady() const { return isReady; }
  Battle::IVisualUnit& AddUnit(const Prototype& prototype, int stars, Battle::CombatSide side);
  Battle::IVisualUnit& AddCharacter(const Prototype& prototype);

  const Db::Mission* CurrentMission() const override { return nullptr; }
  Battle::BattleLogic* BattleLogic() const override { return nullptr; }
  Vis::BattleVisual* BattleVisual() const override { return battleVisual.get(); }
  Vis::BattleCache* BattleCache() const override { return nullptr; }
  const Battle::BattleConfig* BattleConfig() const override { return config.get(); }
  const Db::CustomSettings* BattleCustomSettings() const override { return &settings; }
  std::shared_ptr<PreBattleModel> BattleParams() const override { return nullptr; }
  Battle::BattleModes BattleMode() const override { return Battle::BattleModes::Pve; }
  BattleSessionScheduler& BattleScheduler() override { return scheduler; }  // Never updated, so its timers don't run.
  float BattleSpeedCoef() const override { return 1; }
  void StartBattle() override {}
  void Pause(bool) override {}
  bool IsPaused() const override { return false; }
  void Resume() override {}
  void Quit() override {}
  void QuitEventBattle() override {}
  void SetAutoplay(bool) override {}
  void SetBattleSpeed(float) override {}
  Ref<IBattleEnd> BattleEndHandler() const override { return nullptr; }

  void Started() override;
  void Frame() override;
  void Destroyed() override { QuitAction(); }

private:
  Engine::Coroutine Load();

  Db::Data data;  // An empty game database.
  Db::CustomSettings settings = Db::CustomSettings::CreateEmpty();
  std::unique_ptr<Battle::BattleConfig> config;
  BattleSessionScheduler scheduler;
  std::unique_ptr<Vis::BattleVisual> battleVisual;
  bool isReady = false;
};

}  // namespace App::Vis
