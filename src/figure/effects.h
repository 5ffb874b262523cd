#pragma once

#include <any>
#include <functional>
#include <span>
#include <string>
#include <string_view>

#include "base/color.h"
#include "base/ref.h"
#include "base/vector.h"
#include "battle/sim/visual.h"
#include "engine/core/object.h"

namespace App::Battle {
struct EffectStats;
}

// What bodies and the battlefield know of effects: sparks, auras, spells, numbers that rise. Who shows them is above.
namespace App::Vis {

class IEffectManager;
class Visual;

// Asked for by an animation: which effect begins or ends on whose body.
struct VisualEffectParam {
  Ref<Visual> Body;
  std::string Id;                // Under which it runs; it ends by the same.
  Ref<Engine::Object> Template;
  std::string Container;         // The body's point on which it hangs; empty is the body itself.
  bool WorldSpace = false;       // It stays where it began.
  float Scale = 1;
  Color Tint = {1, 1, 1, 1};
  std::any CustomData;
};

// One effect at work, from Run until it isn't running any longer.
class IEffect {
public:
  virtual Ref<IEffectManager> EffectManager() const = 0;
  virtual void SetEffectManager(Ref<IEffectManager> manager) = 0;  // By its Add.
  virtual std::string Name() const = 0;
  virtual const std::string& Id() const = 0;  // Several can share one; it may be empty.
  virtual void SetId(std::string id) = 0;
  virtual Ref<Engine::Object> Owner() const = 0;  // Mostly the body that it decorates, or none.
  virtual void Update() = 0;
  virtual bool IsRunning() const = 0;
  virtual void Run() = 0;
  virtual bool Stop() = 0;  // Also gives back what it was made of.
  virtual Ref<Engine::Object> Go() const = 0;  // Its scene object, if it has one.

  virtual void SetPositionX(float) {}
  virtual void SetLooped(bool) {}

protected:
  ~IEffect() = default;
};

// Decides whether one more effect of a kind may start now: too many sparks show nothing.
class ICustomEffectLimiter {
public:
  virtual ~ICustomEffectLimiter() = default;
  virtual bool CanStart(std::string_view effectName, const std::any& context) = 0;
  virtual void MarkStartedEffect(std::string_view effectName, const std::any& context) = 0;
};

// Starts, finds and ends effects. A battle has one, and so have the screens. Bodies may be none.
class IEffectManager {
public:
  using Created = std::function<void(Ref<IEffect>)>;  // With none when nothing came of it.
  using Body = Battle::IVisualUnit*;

  std::function<void(Ref<IEffect>)> OnEffectStarted;

  virtual void Update() = 0;
  virtual void Add(Ref<IEffect> effect) = 0;     // Runs it.
  virtual void Remove(Ref<IEffect> effect) = 0;  // Without stopping it.
  virtual void Cancel(Ref<IEffect> effect) = 0;
  virtual void Cancel(std::string_view id) = 0;  // The first with this id.
  virtual void Pause(float speed) = 0;           // How fast their animations go on.
  virtual void Resume() = 0;
  virtual void ReleaseAll() = 0;
  virtual Ref<IEffect> GetEffect(std::string_view id) const = 0;

  virtual bool CanStartEffect(std::string_view category, std::string_view effectName, const std::any& context) const = 0;
  virtual void MarkStartedEffect(std::string_view category, std::string_view effectName, const std::any& context) = 0;

  virtual void StartImpactEffect(Body attacker, Body target) = 0;
  virtual void StartSplashEffect(Body attacker, float position) = 0;
  virtual void StartAttackEffect(Body attacker, Body target) = 0;
  virtual void StartFlashEffect(Body unit, Color color, float duration) = 0;
  virtual void StartFrozenEffect(Body unit, Color color, float duration) = 0;
  virtual void StartSummonEffect(Body unit, Body owner) = 0;
  virtual void StartDyingEffect(Body unit, float delay) = 0;
  virtual void StartCastEffect(Body source, Body target, const Battle::EffectStats& stats, float position) = 0;
  virtual void StartHexCircleEffect(Body unit, Body owner, Ref<Engine::Object> optionalPivot = nullptr) = 0;
  virtual void StartAbilityEffect(Body source) = 0;
  virtual void StartTransparencyEffect(Body unit, float valueFrom, float valueTo, float duration, bool dontInterpolate) = 0;
  virtual void StartStatusEffect(Body target, const std::string& effectName, const std::string& effectId, bool stopOnVisualDamage,
                                 Created onCreated = {}) = 0;
  virtual void StartUnitCastEffect(const std::string& castEffectName, Body caster, std::span<Battle::IVisualUnit* const> targets,
                                   const std::string& effectId, Created onCreated = {}) = 0;
  virtual void StartWorldPositionEffect(Vector3 position, const std::string& effectName, bool randomYOnPath, const std::string& id,
                                        Battle::CombatSide effectDir, Created onCreated = {}) = 0;
  virtual void StartHPEffect(Body target, int hpDecrease, Created onCreated = {}) = 0;
  virtual void StartScoreEffect(Body target, int points, Created onCreated = {}) = 0;
  virtual void StartCollectibleEffect(const std::string& value, Vector3 position, Created onCreated = {}) = 0;
  virtual void StartTextualEffect(const std::string& text, Created onCreated = {}) = 0;
  virtual void StartFadeOutEffect(const std::string& id, Created onCreated = {}) = 0;
  virtual void StartAimedPositionalCastEffect(float position, const Battle::EffectStats& stats) = 0;
  virtual void StartFlipEffect(const std::string& id, Ref<Engine::Object> owner, Created onCreated = {}) = 0;

  virtual void OnAnimStartEffect(const VisualEffectParam& param) = 0;
  virtual void OnAnimEndEffect(const VisualEffectParam& param) = 0;

protected:
  ~IEffectManager() = default;
};

}  // namespace App::Vis
