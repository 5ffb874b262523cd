#pragma once

#include <functional>
#include <memory>

#include "base/event.h"
#include "battle/sim/battle_logic.h"
#include "battle/sim/battle_models.h"

namespace App::Db {
struct CustomSettings;
}
namespace App::Battle {
class BattleUiButtonModel;
class BattleUiModel;
}  // namespace App::Battle

namespace App::Vis {

class BattleCache;
class BattleSessionScheduler;
class BattleVisual;
class IBattleEnd;

// One battle, as all others see it: its clock, its pause, its way out.
class IBattleSession {
public:
  Event<> QuitAction;  // When its scene goes.
  Event<> LoadFinishAction;
  Event<int> LoadStepAction;  // Percent, from 2 to 100. Now and then it steps back.

  virtual const Db::Mission* CurrentMission() const = 0;
  virtual Battle::BattleLogic* BattleLogic() const = 0;  // These are none before they are loaded.
  virtual Vis::BattleVisual* BattleVisual() const = 0;
  virtual Vis::BattleCache* BattleCache() const = 0;
  virtual const Battle::BattleConfig* BattleConfig() const = 0;
  virtual const Db::CustomSettings* BattleCustomSettings() const = 0;
  virtual std::shared_ptr<PreBattleModel> BattleParams() const = 0;
  virtual Battle::BattleModes BattleMode() const = 0;
  virtual BattleSessionScheduler& BattleScheduler() = 0;  // Timers in battle time.
  virtual float BattleSpeedCoef() const = 0;              // 1 is the usual speed.

  virtual void StartBattle() = 0;  // By itself when loaded; a real-time match starts when both players are ready.
  virtual void Pause(bool logicOnly) = 0;  // With it bodies and effects go on moving.
  virtual bool IsPaused() const = 0;
  virtual void Resume() = 0;
  virtual void Quit() = 0;             // Loads no other scene.
  virtual void QuitEventBattle() = 0;  // It counts as it stands.
  virtual void SetAutoplay(bool enable) = 0;
  virtual void SetBattleSpeed(float speed) = 0;          // Until the next Resume.
  virtual Ref<IBattleEnd> BattleEndHandler() const = 0;  // None: nothing follows.

protected:
  ~IBattleSession() = default;
};

// The hand of cards and all that stands around it, as the battlefield needs it.
class IBattleHud {
public:
  Event<Battle::BattleUiButtonModel&> UnitUseAction;  // The player uses a card or a skill.

  virtual void Init(IBattleSession& session, Battle::BattleUiModel& own, Battle::BattleUiModel& enemy) = 0;
  virtual void Show(bool show) = 0;  // Scenes before the fight hide it.

  // The button of a spell that waits for its aim takes it back.
  virtual bool ExistsSpellCancel() const = 0;
  virtual void ShowSpellCancel(int button, std::function<void()> cancel) = 0;
  virtual void SetSpellCancelInactive() = 0;
  virtual void HideSpellCancel() = 0;

protected:
  ~IBattleHud() = default;
};

// What follows a battle. Without one, as in a battle that was only looked at, nothing does.
class IBattleEnd {
public:
  virtual void Send(std::shared_ptr<PostBattleModel> battle) = 0;  // To the server, at once.
  // Three seconds later: leads the player on.
  virtual void BattleFinished(ResultStatus status, std::shared_ptr<PostBattleModel> battle) = 0;

protected:
  ~IBattleEnd() = default;
};

}  // namespace App::Vis
