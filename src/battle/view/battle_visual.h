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

// All who live on the battlefield: units, summoners and shots, in the order in which they came.
class BattleVisualManager {
public:
  const std::vector<Ref<Visual>>& VisualEntities() const { return views; }
  void Add(Visual& view);
  bool Remove(Visual& view);  // It goes back to its pool, even when it was none of them (false).
  void RemoveAll();

private:
  std::vector<Ref<Visual>> views;
};

// How a battle looks and sounds. It turns what the simulation tells into bodies, effects and sounds.
class BattleVisual final : public Tracked {
public:
  BattleVisual(Ref<IBattleSession> session, Ref<IEffectManager> effects);
  ~BattleVisual();

  // Its life, as the session leads it.
  Engine::Coroutine Load(bool reinit);  // With reinit, the place of the last battle may still be there.
  bool IsLoaded() const { return isLoaded; }
  void RegisterHandlers(Battle::BattleLogic& logic);
  void Init(Battle::BattleUiModel& own, Battle::BattleUiModel& enemy);
  void Update();
  void Pause();
  void Resume();
  void SetBattleSpeed(float speed);
  void FinishBattle(ResultStatus status);  // The losers fall.
  void OnRelease();                        // Another scene comes: nobody may stay on the field.

  void EnableTouch(bool enable);  // Of the field; the HUD has its own.

  // Bodies stand aside from their places in the battle, and fingers point at bodies. So a spell that waits for its aim
  // falls where it reaches most of those whom one sees around the finger, and shows there. Other spells show where those
  // are seen whom they reach.
  float Aim(float finger);
  float SeenAt(float place, const Battle::EffectStats& spell, Battle::CombatSide caster) const;

  Vis::Context Context;  // What bodies and effects know of the battle. Its place and its effects come with Load.
  BattleVisualManager Manager;
  Ref<IEffectManager> Effects;
  Ref<IBattleHud> UiGame;
  std::unique_ptr<BattleFactory> Factory;
  std::unique_ptr<Vis::SoundHandler> SoundHandler;    // There from Load on.
  std::unique_ptr<BattleEnvPicker> Picker;            // There from Load on.
  std::unique_ptr<Vis::BattleHandler> BattleHandler;  // From RegisterHandlers on.

private:
  void LoadEnv(bool reinit);
  void ApplyBattleSpeed();
  void SetVisualSpeed(float to);
  Engine::Coroutine Celebrate(Battle::CombatSide losers);
  void WatchFrameRate();
  FrameRateMonitor frameRate;
  std::map<float, float> aimedPositions;  // By the places where their spells fell.
  bool isLoaded = false;
  float visualSpeed = 1;  // Of bodies and effects, against the battle's own.
};

}  // namespace App::Vis
