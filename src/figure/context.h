#pragma once

#include <string_view>

#include "base/ref.h"

namespace App::Vis {

class BattleEnv;
class BattleVisual;
class IBattleSession;
class IEffectManager;
class Visual;

// Makes a battle heard. A blow sounds when the body strikes.
class IBattleSounds {
public:
  virtual void OnAttack(Visual& attacker) = 0;
  virtual void OnImpact(Visual& attacker) = 0;
  virtual void OnDeath(Visual& unit) = 0;
  virtual void PlayClip(std::string_view clip) = 0;

protected:
  ~IBattleSounds() = default;
};

// A body's one window to its battle. Bodies that stand in a menu have none, and so neither sounds, effects nor bars.
struct Context : Tracked {
  Ref<IEffectManager> Effects;  // From the middle of loading on.
  Ref<IBattleSounds> Sounds;
  float SpeedCoef = 1;  // How fast the battle goes: what bodies show follows it.

  // What only the battlefield knows.
  Ref<BattleEnv> Env;
  BattleVisual* BattleVis = nullptr;
  Ref<IBattleSession> Session;
};

}  // namespace App::Vis
