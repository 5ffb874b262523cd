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

namespace App::Battle {
struct EffectStats;
}

// What bodies and the battlefield know of effects: sparks, auras, spells, numbers that rise. Who shows them is above.
namespace App::Vis {

class Visual;

// Asked for by an animation: which effect begins or ends on whose body.
struct VisualEffectParam {
  Ref<Visual> Body;
  std::string Id;  // Under which it runs; it ends by the same.
  Ref<Engine::Object> Template;
  std::string Container;    // The body's point on which it hangs; empty is the body itself.
  bool WorldSpace = false;  // It stays where it began.
  float Scale = 1;
  Color Tint = {1, 1, 1, 1};
  std::any CustomData;
};

// One effect at work.
class IEffect {
public:
  virtual const std::string& Name() const = 0;   // Its template's.
  virtual const std::string& Id() const = 0;     // Several can share one; it may be empty.
  virtual Ref<Visual> AttachedBody() const = 0;  // The body that it decorates, or none.
  virtual Ref<Engine::Object> Go() const = 0;    // Its scene object.
  virtual void SetPositionX(float x) = 0;
  virtual void SetRange(float range) = 0;   // As wide as what it shows works.
  virtual void SetLooped(bool looped) = 0;  // Then it begins anew until it is cancelled.

protected:
  ~IEffect() = default;
};

// Starts, finds and ends effects: one sits beside the session of each battle. An effect is a template below
// Prefabs/Battle/Effects. One without a template shows nothing, and the log says so. Bodies may be none.
class IEffectManager {
public:
  using Body = Battle::IVisualUnit*;
  using Effect = Ref<IEffect>;  // None when nothing came of it.

  Event<IEffect&> OnEffectStarted;

  virtual void Update() = 0;
  virtual void Pause(float speed) = 0;  // How fast they go on.
  virtual void Resume() = 0;
  virtual void ReleaseAll() = 0;
  virtual void Prepare(std::string_view name) = 0;          // While the battle loads: then it costs nothing to start.
  virtual Effect GetEffect(std::string_view id) const = 0;  // The oldest with this id.
  virtual void Cancel(std::string_view id) = 0;             // The same one. It may take its time to end.
  virtual void Cancel(Effect effect) = 0;

  // Blows.
  virtual void StartAttackEffect(Body attacker, Body target) = 0;
  virtual void StartImpactEffect(Body attacker, Body target) = 0;
  virtual void StartSplashEffect(Body attacker, float position) = 0;
  virtual void StartFlashEffect(Body unit, Color color, float duration) = 0;
  // A word or a star beside the sparks: rare enough to stay special.
  virtual bool CanStartHitVisual(Body receiver) const = 0;
  virtual void MarkHitVisual() = 0;  // There was one.

  // Coming and going.
  virtual void StartSummonEffect(Body unit, Body owner) = 0;
  // It fades, from when its clip says so or after the delay.
  virtual void StartDyingEffect(Body unit, float delay) = 0;
  virtual void StartTransparencyEffect(Body unit, float valueFrom, float valueTo, float duration,
                                       bool dontInterpolate) = 0;

  // What a body shows as long as it lasts: a status, an aura; and skills that it uses, maybe on another one. It ends at
  // the latest with the body, or already with its life.
  virtual Effect StartStatusEffect(Body target, std::string_view name, std::string_view id, bool stopOnVisualDamage,
                                   Body other = nullptr) = 0;
  // Skills that work by themselves and have an effect of their name, which says when: "arrival", "attack", "splash",
  // "is shot", "acts", or the SkillEvent at which it does; "always" from the arrival on. Not each time, or nobody would
  // see the fight for them.
  virtual void StartPerkEffects(Body unit, std::span<const std::string> perks, std::string_view when,
                                Body other = nullptr) = 0;
  virtual void StartUnitCastEffect(std::string_view name, Body caster, std::span<Battle::IVisualUnit* const> targets,
                                   std::string_view id) = 0;

  // Spells, and whatever else happens on the lane.
  virtual void StartCastEffect(Body source, Body target, const Battle::EffectStats& stats, float position) = 0;
  virtual void StartAimedPositionalCastEffect(float position, const Battle::EffectStats& stats) = 0;
  virtual Effect StartWorldPositionEffect(Vector3 position, std::string_view name, bool randomYOnPath,
                                          std::string_view id) = 0;

  // Words and numbers, and the whole picture.
  virtual void StartHPEffect(Body target, int hpDecrease) = 0;
  virtual void StartScoreEffect(Body target, int points) = 0;
  virtual void StartCollectibleEffect(Vector3 position) = 0;  // Until somebody takes it.
  virtual void StartTextualEffect(const std::string& text) = 0;
  virtual void StartFadeOutEffect(std::string_view id) = 0;  // Dark until it is cancelled.

  // The animations of bodies.
  virtual void OnAnimStartEffect(const VisualEffectParam& param) = 0;
  virtual void OnAnimEndEffect(const VisualEffectParam& param) = 0;

protected:
  ~IEffectManager() = default;
};

}  // namespace App::Vis
