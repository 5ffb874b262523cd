#pragma once

#include <map>
#include <memory>
#include <vector>

#include "battle/view/battle_session.h"
#include "engine/core/coroutine.h"
#include "figure/context.h"
#include "services/frame_rate_monitor.h"

namespace App::Vis {

class BattleEnvPicker;
class BattleFactory;
class BattleHandler;
class SoundHandler;

// All bodies on the battlefield (units, summoners and projectiles), in order of creation.
class BattleVisualManager {
public:
  const std::vector<Ref<Visual>>& VisualEntities() const { return bodies; }
  void Add(Visual& body);
  bool Remove(Visual& body);  // Puts the body back into its pool. Returns false if it wasn't in the list.
  void RemoveAll();

private:
  std::vector<Ref<Visual>> bodies;
};

// The visible and audible part of a battle. Presents the simulation's events through bodies, effects and sounds.
class BattleVisual final : public Tracked {
public:
  BattleVisual(Ref<IBattleSession> session, Ref<IEffectManager> effects);
  ~BattleVisual();

  // Loads everything that is visible in the battle. `reinit` is true if the previous battle's environment is still
  // loaded. That environment is reused if this battle needs the same one.
  Engine::Coroutine Load(bool reinit);
  bool IsLoaded() const { return isLoaded; }
  void RegisterHandlers(Battle::BattleLogic& logic);
  void Init(Battle::BattleUiModel& player, Battle::BattleUiModel& enemy);
  void Update();
  void Pause();
  void Resume();
  void SetBattleSpeed(float speed);
  void FinishBattle(ResultStatus status);  // Makes the losing units die and the winners cheer.
  void OnRelease();                        // Removes all bodies and effects before another scene is loaded.

  void EnableTouch(bool enable);  // Affects the battlefield only, not the HUD.

  // Aim returns where the simulation should cast the spell that the player is aiming at `fingerX`, so that it hits the
  // units that are visible there. GetVisiblePosition returns where to draw a spell that has been cast.
  float Aim(float fingerX);
  float GetVisiblePosition(float position, const Battle::EffectStats& spell, Battle::CombatSide caster) const;

  Vis::Context Context;  // Completed by Load.
  BattleVisualManager Manager;
  Ref<IEffectManager> Effects;
  Ref<IBattleHud> UiGame;
  std::unique_ptr<BattleFactory> Factory;
  // Available after Load.
  std::unique_ptr<Vis::SoundHandler> SoundHandler;
  std::unique_ptr<BattleEnvPicker> Picker;
  std::unique_ptr<Vis::BattleHandler> BattleHandler;  // Created by RegisterHandlers, or by a preview.

private:
  void LoadEnv(bool reinit);
  void ApplyBattleSpeed();
  void SetVisualSpeed(float speed);
  Engine::Coroutine Celebrate(Battle::CombatSide losingSide);
  void ThrowFallenSummoner(Visual& summoner);
  void WatchFrameRate();
  FrameRateMonitor frameRate;
  std::map<float, float> aimedPositions;  // Maps a spell's position in the simulation to where the player aimed.
  bool isLoaded = false;
  float visualSpeed = 1;  // The speed of bodies and effects, relative to the battle's speed.
};

}  // namespace App::Vis
