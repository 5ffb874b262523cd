#pragma once

#include <any>
#include <span>
#include <string>
#include <string_view>

#include "base/color.h"
#include "base/event.h"
#include "base/ref.h"
#include "base/vector.h"
#include "battle/sim/visual.h"
#include "engine/core/object.h"
#include "figure/effect_limiter.h"

namespace App::Battle {
struct EffectStats;
}

// The interface to visual effects such as sparks, auras, spells and rising numbers. Implemented in battle/effects,
// which is a higher layer.
namespace App::Vis {

class Visual;

// A request to start or end an effect on a body.
struct VisualEffectParam {
  Ref<Visual> Body;
  std::string Id;  // Identifies the effect, so that it can be ended later.
  Ref<Engine::Object> Template;
  std::string Container;    // The name of the attachment point. If empty, the effect chooses one.
  bool WorldSpace = false;  // If true, the effect stays in place when the body moves.
  float Scale = 1;
  Color Tint = {1, 1, 1, 1};
  std::any CustomData;
};

// A running effect.
class IEffect {
public:
  virtual const std::string& Name() const = 0;   // The name of its template file.
  virtual const std::string& Id() const = 0;     // May be empty, and isn't necessarily unique.
  virtual Ref<Visual> AttachedBody() const = 0;  // The body that the effect belongs to, or null.
  virtual Ref<Engine::Object> Go() const = 0;    // The effect's scene object.
  virtual void SetPositionX(float x) = 0;
  virtual void SetRange(float range) = 0;   // Scales the effect to this range, in world units.
  virtual void SetLooped(bool looped) = 0;  // A looped effect is repeated until it is cancelled.

protected:
  ~IEffect() = default;
};

// Starts, finds and ends effects. Each battle has its own manager. An effect is a template file in
// Prefabs/Battle/Effects. If the template doesn't exist, nothing is shown and, except in Prepare and StartPerkEffects,
// the problem is logged. Bodies may be null, except for the unit in StartPerkEffects.
class IEffectManager {
public:
  using Body = Battle::IVisualUnit*;
  using Effect = Ref<IEffect>;  // Null if the effect couldn't be started.

  Event<IEffect&> OnEffectStarted;
  EffectLimiter Limiter;

  virtual void Update() = 0;
  virtual void Pause(float speed) = 0;  // Sets the speed of all effects. 0 pauses them.
  virtual void Resume() = 0;
  virtual void ReleaseAll() = 0;
  // Loads an effect in advance, so that it starts without a delay. Call this while the battle is loading.
  virtual void Prepare(std::string_view name) = 0;
  virtual Effect GetEffect(std::string_view id) const = 0;  // Returns the oldest effect with this ID.
  // Ends the oldest effect with this ID. It may still be visible for a moment.
  virtual void Cancel(std::string_view id) = 0;
  virtual void Cancel(Effect effect) = 0;

  // Attacks and hits.
  virtual void StartAttackEffect(Body attacker, Body target) = 0;
  virtual void StartImpactEffect(Body attacker, Body target) = 0;
  virtual void StartSplashEffect(Body attacker, float position) = 0;
  virtual void StartFlashEffect(Body unit, Color color, float duration) = 0;

  // Arriving and dying.
  virtual void StartSummonEffect(Body unit, Body owner) = 0;
  // Fades out a dead body. The fade begins when the death animation calls OnDeathFadeStart or, if the animation doesn't
  // call it, after `delay` seconds. It begins immediately if `delay` is 0 or the body has no death animation.
  virtual void StartDyingEffect(Body unit, float delay) = 0;
  virtual void StartTransparencyEffect(Body unit, float valueFrom, float valueTo, float duration,
                                       bool dontInterpolate) = 0;

  // Effects that belong to a body, such as a status, an aura or a perk. They end when the body is destroyed. With
  // `stopOnVisualDamage`, they end as soon as the body has no health left. `other` is an optional second body.
  virtual Effect StartStatusEffect(Body target, std::string_view name, std::string_view id, bool stopOnVisualDamage,
                                   Body other = nullptr) = 0;
  // Shows the effects of those `perks` that react to `event`: "arrival", "attack", "splash", "is shot", "acts" or the
  // name of a SkillEvent. A perk's effect is the template with the same name, which also defines its event. Effects
  // with the event "always" start at "arrival". Some effects are skipped, because too many would hide the battle.
  virtual void StartPerkEffects(Body unit, std::span<const std::string> perks, std::string_view event,
                                Body other = nullptr) = 0;
  virtual void StartUnitCastEffect(std::string_view name, Body caster, std::span<Battle::IVisualUnit* const> targets,
                                   std::string_view id) = 0;

  // Spells, and other effects on the lane.
  virtual void StartCastEffect(Body source, Body target, const Battle::EffectStats& stats, float position) = 0;
  virtual void StartAimedPositionalCastEffect(float position, const Battle::EffectStats& stats) = 0;
  virtual Effect StartWorldPositionEffect(Vector3 position, std::string_view name, bool randomYOnPath,
                                          std::string_view id) = 0;

  // Text, numbers and full-screen effects.
  virtual void StartHPEffect(Body target, int hpDecrease) = 0;
  virtual void StartScoreEffect(Body target, int points) = 0;
  virtual void StartCollectibleEffect(Vector3 position) = 0;  // Visible until it is collected.
  virtual void StartTextualEffect(const std::string& text) = 0;
  virtual void StartFadeOutEffect(std::string_view id) = 0;  // Darkens the screen until the effect is cancelled.

  // Called by bodies, for example when an animation starts or ends an effect.
  virtual void OnAnimStartEffect(const VisualEffectParam& param) = 0;
  virtual void OnAnimEndEffect(const VisualEffectParam& param) = 0;

protected:
  ~IEffectManager() = default;
};

}  // namespace App::Vis
