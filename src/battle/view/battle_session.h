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

// The interface to a battle for the rest of the game: its state, and functions to pause and leave it.
class IBattleSession {
public:
  Event<> QuitAction;  // Called when the battle's scene is closed.
  Event<> LoadFinishAction;
  Event<int> LoadStepAction;  // Progress in percent, from 2 to 100. Can decrease slightly.

  virtual const Db::Mission* CurrentMission() const = 0;
  // Returned pointers can be null, for example while the battle is loading.
  virtual Battle::BattleLogic* BattleLogic() const = 0;
  virtual Vis::BattleVisual* BattleVisual() const = 0;
  virtual Vis::BattleCache* BattleCache() const = 0;
  virtual const Battle::BattleConfig* BattleConfig() const = 0;
  virtual const Db::CustomSettings* BattleCustomSettings() const = 0;
  virtual std::shared_ptr<PreBattleModel> BattleParams() const = 0;
  virtual Battle::BattleModes BattleMode() const = 0;
  virtual BattleSessionScheduler& BattleScheduler() = 0;  // For timers in battle time.
  virtual float BattleSpeedCoef() const = 0;              // 1 is the normal speed.

  // Called automatically after loading or, in a real-time match, when both players are ready.
  virtual void StartBattle() = 0;
  virtual void Pause(bool logicOnly) = 0;  // Pauses the battle. With `logicOnly`, bodies and effects keep moving.
  virtual bool IsPaused() const = 0;
  virtual void Resume() = 0;
  virtual void Quit() = 0;             // Ends the battle, but doesn't load another scene.
  virtual void QuitEventBattle() = 0;  // Ends a live event battle. The current score counts.
  virtual void SetAutoplay(bool enable) = 0;
  virtual void SetBattleSpeed(float speed) = 0;          // Lasts until the battle is paused and resumed.
  virtual Ref<IBattleEnd> BattleEndHandler() const = 0;  // Null if nothing follows the battle.

protected:
  ~IBattleSession() = default;
};

// The part of the HUD that the battlefield uses. The HUD contains the cards and all other battle controls.
class IBattleHud {
public:
  Event<Battle::BattleUiButtonModel&> UnitUseAction;  // Raised when the player uses a card or a skill.

  virtual void Init(IBattleSession& session, Battle::BattleUiModel& player, Battle::BattleUiModel& enemy) = 0;
  virtual void Show(bool show) = 0;  // Cut scenes use this to hide the HUD.

  // While a spell is being aimed, its card shows a cancel button.
  virtual bool ExistsSpellCancel() const = 0;
  virtual void ShowSpellCancel(int button, std::function<void()> cancel) = 0;
  virtual void SetSpellCancelInactive() = 0;
  virtual void HideSpellCancel() = 0;

protected:
  ~IBattleHud() = default;
};

// Handles the end of a battle: reports the result and takes the player to the next screen.
class IBattleEnd {
public:
  // Sends the result to the server. Called as soon as the battle has ended.
  virtual void Send(std::shared_ptr<PostBattleModel> battle) = 0;
  // Shows the result to the player. Called three seconds later.
  virtual void BattleFinished(ResultStatus status, std::shared_ptr<PostBattleModel> battle) = 0;

protected:
  ~IBattleEnd() = default;
};

}  // namespace App::Vis
