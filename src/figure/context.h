#pragma once

#include <string_view>

#include "base/ref.h"

namespace App::Vis {

class BattleEnv;
class BattleVisual;
class IBattleSession;
class IEffectManager;
class Visual;

// Plays battle sounds. Called by bodies at the right moments in their animations.
class IBattleSounds {
public:
  virtual void OnAttack(Visual& attacker) = 0;
  virtual void OnImpact(Visual& attacker) = 0;
  virtual void OnDeath(Visual& unit) = 0;
  virtual void PlayClip(std::string_view clip) = 0;

protected:
  ~IBattleSounds() = default;
};

// Connects a body to its battle. Bodies in menus have no context, so they have no sounds, effects or health bars.
struct Context : Tracked {
  Ref<IEffectManager> Effects;  // Null until the battlefield has been loaded.
  Ref<IBattleSounds> Sounds;
  float SpeedCoef = 1;  // The battle speed, which applies to all bodies.

  // For effects and other code. Not used by bodies.
  Ref<BattleEnv> Env;
  BattleVisual* BattleVis = nullptr;
  Ref<IBattleSession> Session;
};

}  // namespace App::Vis
