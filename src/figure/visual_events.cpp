// How a body reacts to events from its animation clips, its animator and the battle.
#include <algorithm>
#include <cmath>
#include <utility>

#include <fmt/format.h>

#include "engine/core/coroutine.h"
#include "engine/core/templates.h"
#include "engine/core/world.h"
#include "figure/bar.h"
#include "figure/defs.h"
#include "figure/prototype.h"
#include "figure/visual.h"
#include "ui/event.h"

namespace App::Vis {

using namespace Engine;
using Battle::AnimationStates;
using Battle::CombatSide;

namespace {

// Builds an effect's ID from its cause, path and body, so that the code that ends the effect gets the same ID as the
// code that started it.
std::string EffectId(std::string_view reason, std::string_view path, const Object& body, std::string_view suffix = {}) {
  return fmt::format("{}{}{}{}", reason, path.substr(path.rfind('/') + 1), body.Id, suffix);
}

float ScaleOf(const ClipEvent& event) { return event.Value != 0 ? event.Value : 1; }

}  // namespace

// ---------- Events from animation clips

void Visual::OnAttackEvent() {
  if (Context && Context->Sounds) Context->Sounds->OnAttack(*this);
  AttackSignal();
}

void Visual::OnImpactEvent() {
  motion.StartHitStop();
  if (Context && Context->Sounds) Context->Sounds->OnImpact(*this);
  ImpactSignal();
}

void Visual::OnDeath() {
  if (ring) ring->Sprite = nullptr;  // Dead units don't belong to a side.
  if (Context && Context->Sounds) Context->Sounds->OnDeath(*this);
  DeathSignal();
}

void Visual::OnStartEffectEvent(const ClipEvent& event) {
  if (!AnimStartEffect.HasListeners()) return;
  bool isInWorldSpace = event.Number == 1;
  StartEffectOnVisual(EffectId(event.Clip, event.Asset, *Owner()), World::Current().Templates.Load(event.Asset),
                      event.Text, isInWorldSpace, ScaleOf(event));
}

void Visual::OnEndEffectEvent(const ClipEvent& event) {
  if (AnimEndEffect.HasListeners()) AnimEndEffect({.Body = this, .Id = EffectId(event.Clip, event.Asset, *Owner())});
}

void Visual::OnTrailEffectStart(const ClipEvent& event) {
  if (!AnimStartEffect.HasListeners()) return;
  StartEffectOnVisual(EffectId("TrailEffect", event.Asset, *Owner(), event.Text),
                      World::Current().Templates.Load(event.Asset), event.Text, /*worldSpace*/ false, ScaleOf(event));
}

void Visual::OnTrailEffectEnd(const ClipEvent& event) {
  if (AnimEndEffect.HasListeners())
    AnimEndEffect({.Body = this, .Id = EffectId("TrailEffect", event.Asset, *Owner(), event.Text)});
}

void Visual::OnSfxEvent(const ClipEvent& event) {
  if (Context && Context->Sounds) Context->Sounds->PlayClip(event.Asset);
}

void Visual::OnGroundTouchEvent() {}  // Called by animation clips. Empty, because they show dust with a separate event.

void Visual::OnAnimationStart() {
  for (const Ref<SpriteSwapper>& face : CommonReset.SpriteSwappers) {
    if (face) face->RestoreOriginalSprite();
  }
}

void Visual::OnDeathFadeStart() {
  if (Type != VisType::Unit || !Context || !Context->Effects) return;
  Context->Effects->StartDyingEffect(this, 0);
}

// ---------- Events from the animator

namespace {

// Returns the effect that runs during this state, or null.
const Prototype::StateEffect* FindStateEffect(const Visual& visual, const StateRelay& state) {
  if (!visual.Prototype) return nullptr;
  const auto& effects = visual.Prototype->StateEffects;
  auto found = std::ranges::find(effects, state.Name, &Prototype::StateEffect::State);
  return found == effects.end() || !found->EffectPrefab ? nullptr : &*found;
}

}  // namespace

void Visual::OnAnimStateEnter(const StateRelay& state) {
  hasPendingTrigger = false;
  faces.OnStateEntered(state.Name);
  if (state.Name == Defs::Triggers::Attack) attackOffset = motion.LaneOffset();
  if (state.Name == Defs::Triggers::Idle && IsCowering()) TriggerAnimState("Afraid");
  if (const Prototype::StateEffect* effect = FindStateEffect(*this, state)) {
    StartEffectOnVisual(EffectId(state.Name, effect->EffectPrefab->Name, *Owner()), effect->EffectPrefab,
                        effect->TransformName);
  }
}

void Visual::OnAnimStateExit(const StateRelay& state) {
  const Prototype::StateEffect* effect = FindStateEffect(*this, state);
  if (effect) AnimEndEffect({.Body = this, .Id = EffectId(state.Name, effect->EffectPrefab->Name, *Owner())});
}

// ---------- Events from the battle

void Visual::OnStruckBy(const Visual& attacker) {
  constexpr float tolerance = 0.3f;  // An attacker at nearly the same position isn't behind the body.
  float distanceInFront = (attacker.Position - Position) * Owner()->LocalScale().x;
  isHitFromBehind = distanceInFront < -tolerance;
}

void Visual::OnDamage(int amount) {
  constexpr float noticeableLoss = 0.04f;  // The face reacts to hits that take more than this fraction of full health.
  constexpr float reactionSeconds = 0.35f;
  Ref<Bar> bar = GetAddon<Bar>();
  if (amount > 0 && bar) bar->OnDamage();
  if (amount > 0) timeSinceHurt = 0;
  float lostShare = MaxHealth > 0 ? float(amount) / float(MaxHealth) : 0;
  motion.ReactToHit(lostShare, std::exchange(isHitFromBehind, false));
  if (lostShare > noticeableLoss) faces.ShowReaction(Face::Hurt, reactionSeconds);
  UpdateMood();
  OnVisualHit(*this, float(HealthInPercentage()) / 100);
  if (Health < 1) {
    OnVisualDamaged(*this);  // Despite its name, this event means that the body has died.
    // Units get the dying state from the simulation. A summoner that is already on the ground shouldn't fall again.
    if (Type == VisType::Character && AnimatorTrigger != Defs::Triggers::Die)
      SetAnimationState(AnimationStates::ToDying);
  }
  NotifyReactors();
}

void Visual::Throw(float height, float origin) {
  constexpr float maxHopHeight = 0.5f, secondsBetweenThrows = 4;
  if (flight.IsFlying() || IsRooted) return;
  height /= std::sqrt(std::clamp(Weight(), 0.5f, 4.f));
  if (timeSinceThrow < secondsBetweenThrows || (Type == VisType::Character && !IsDead()))
    height = std::min(height, maxHopHeight);
  flight.Start(height, !IsDead());
  if (!flight.IsTumbling()) return;  // The body only hops and lands on its feet.
  timeSinceThrow = 0;

  // The body flies away from the origin, or straight up if it is at the origin.
  float offsetFromOrigin = Position + LaneOffset() - origin, scale = Owner()->LocalScale().x;
  throwVelocity = 0;
  if (std::abs(offsetFromOrigin) >= 0.05f && scale != 0) {
    // The body lands half its flight height away. Add the walking speed, because BodyMotion moves the body back at that
    // speed during the flight.
    float speed = 0.5f * height / flight.AirTime() + BodyMotion::WalkingSpeed;
    bool isBackwards = offsetFromOrigin * scale < 0;  // With a negative scale, the body faces left.
    throwVelocity = isBackwards ? -speed : speed;
  }
  if (IsDead()) return;  // The death animation plays the sound when the body touches the ground.
  auto playLandingSound = [](Ref<Visual> self) -> Coroutine {
    // Don't use a fixed delay, because pausing the battle also pauses the flight.
    co_await Until([self] { return !self || !self->flight.IsTumbling(); });
    if (self && self->Context && self->Context->Sounds) self->Context->Sounds->PlayClip("Audio/Sfx/Battle/Fall");
  };
  Run(this, playLandingSound(this));
}

void Visual::Cheer() {
  if (!IsDead()) TriggerAnimState("Cheer");
}

void Visual::OnHealed() {
  if (Ref<Bar> bar = GetAddon<Bar>()) bar->OnHealed();
  UpdateMood();
}

void Visual::NotifyReactors() {
  for (const auto& reactor : ValueChangeReactors) {
    if (reactor) reactor->ValueChanged(HealthInPercentage());
  }
}

int Visual::HealthInPercentage() const {
  if (MaxHealth == 0 || Health == 0) return 0;
  float percent = float(Health) / float(MaxHealth) * 100;
  return percent > 0 && percent < 1 ? 1 : int(percent);  // Not 0 while the unit is alive.
}

void Visual::OnBecameVisible() {
  using namespace Lib::Ui::Evt;
  Lib::Ui::Evt::Event{Types::BecameVisible, Owner()->Name}.Send();
  BecameVisibleAction(*this);
}

void Visual::OnBecameInvisible() { BecameInvisibleAction(*this); }

// ---------- Effects

void Visual::StartEffectOnVisual(std::string id, Ref<Object> effect, std::string container, bool worldSpace,
                                 float scale, Color tint, std::any customData) {
  if (!AnimStartEffect.HasListeners() || !IsActive()) return;
  AnimStartEffect({.Body = this,
                   .Id = std::move(id),
                   .Template = effect,
                   .Container = std::move(container),
                   .WorldSpace = worldSpace,
                   .Scale = scale,
                   .Tint = tint,
                   .CustomData = std::move(customData)});
}

}  // namespace App::Vis
