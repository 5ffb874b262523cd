#pragma once

#include <any>
#include <string>
#include <string_view>
#include <vector>

#include "base/event.h"
#include "battle/sim/visual.h"
#include "engine/core/component_class.h"
#include "engine/core/reference.h"
#include "figure/addon.h"
#include "figure/animator_wrapper.h"
#include "figure/body_motion.h"
#include "figure/common_sprite_data.h"
#include "figure/context.h"
#include "figure/effects.h"
#include "figure/faces.h"
#include "figure/flight.h"
#include "res/poolable.h"

namespace Lib::Vis {
class Spline;
}

namespace App::Vis {

class Figure;
class Prototype;

enum class VisType { Unit, Character, Projectile };  // A character is a summoner.
ENUM_NAMES(VisType, Unit, Character, Projectile)

// Two attachment points that define a direction. Projectiles start at the first one and fly towards the second.
struct PoiVec2 {
  Ref<Engine::Object> PoiFrom, PoiTo;
  FIELDS(PoiFrom, PoiTo)
};

// Receives a body's health, in percent, when the body enters the battle and whenever it is damaged, for example to show
// cracks in a wall.
class IValueChangeReactor {
public:
  virtual void Init(int value, Visual& visual, Ref<IEffectManager> effectManager) = 0;
  virtual void ValueChanged(int value) = 0;

protected:
  ~IValueChangeReactor() = default;
};

// The body of a unit, a summoner or a projectile. Attached to the root object of its template. The simulation sets its
// position, state and health, and this class shows them. The attack animation triggers the attack's sounds and effects.
// Bodies are reused from a pool. In menus, bodies have no Context, so they have no sounds, effects or health bars.
class Visual : public Lib::Res::PoolableGameObject, public Battle::IVisualUnit {
public:
  // Creation and destruction. The factory sets these members before it calls Init.
  Ref<Vis::Prototype> Prototype;
  VisType Type = VisType::Unit;
  int Stars = 1;
  bool UseHealthBar = false;
  bool PermanentBar = false;
  bool IsRooted = false;  // True for units that can't move.
  int SortingOrder = 0;   // Added by the factory to the sorting orders of all renderers except those on the ground.

  using PoolableGameObject::Init;
  void Init(Vis::Context& context);
  void OnAdd();                                // Called when the battle has added the body to its list.
  static constexpr float SummonDelay = 0.64f;  // Seconds that a new unit stays hidden during its summoner's gesture.
  void OnSummoned() { motion.StartEntrance(SummonDelay); }
  // True while the body is still hidden, falling onto the field or growing out of the ground.
  bool IsArriving() const { return motion.IsArriving(); }
  bool IsHidden() const { return motion.IsHidden(); }  // True until the body begins to fall or grow.
  bool IsFrozen() const { return isFrozen; }
  void Destroy() override;  // Returns the body to its pool. Can be called more than once.
  void Reset() override;
  bool IsActive() const { return !FreeInPool(); }
  Ref<Vis::Context> Context;  // Null outside battles.

  // Position. The simulation sets the member `Position`. The object is moved there every frame, and whenever an
  // attachment point is read.
  void UpdatePosition();
  float PositionY() const { return height; }
  void SetPositionY(float y);  // Moves the body across the lane, between its far and near edges.
  // Sets the height of the ground along the lane. Null means that the ground is level.
  void SetPath(Ref<Lib::Vis::Spline> path, float offsetY);

  // Attachment points and sizes, in world coordinates. If the prototype's VisualPreset is "gold", the point
  // "attack_gold" has priority over "attack".
  Ref<Engine::Object> Poi(std::string_view name);  // Returns null if there is no such point.
  const PoiVec2* PoiVec(std::string_view name);
  // Returns the numbered pairs with this name, such as "attack[0]" and "attack[1]". If there are none, returns the pair
  // "attack", regardless of `name`.
  std::vector<const PoiVec2*> PoiVecList(std::string_view name);
  Ref<Engine::Object> AddRuntimePoi(std::string_view name, Ref<Engine::Object> parent, Vector3 offset);
  Ref<Engine::Object> Center();
  Ref<Engine::Object> UiCenter();
  Rect Box(bool ui = false);

  // VisualSide determines which way the body faces, and IsTurnedBack reverses it. VisualSide differs from Side while
  // the unit runs away in fear or fights for the other side.
  Battle::CombatSide Side = Battle::CombatSide::Player;
  Battle::CombatSide VisualSide = Battle::CombatSide::Player;
  void SetTeam(Battle::CombatSide side) override;
  // Turns the body towards the opponents of `side`. Calls are counted: each call with the other side has to be undone
  // by a call with the body's own side.
  void SetVisualTeam(Battle::CombatSide side);
  // Turns the body around and changes its colours when the unit starts or stops fighting for the other side.
  void SetSideFlipped(bool isFlipped);
  // The side whose colours the body shows.
  Battle::CombatSide ColorSide() const { return sideChangeCount > 0 ? Battle::FlipSide(Side) : Side; }
  void OnFearApplied();
  void OnFearRemoved();

  // Animation.
  Vis::AnimatorWrapper AnimatorWrapper;  // To change the speed, use SetAnimatorSpeed.
  void SetAnimationState(Battle::AnimationStates state) override;
  // Sets an animator trigger directly, regardless of the state in the simulation.
  void TriggerAnimState(std::string_view trigger);
  std::string AnimatorTrigger;  // The last trigger set by SetAnimationState. Move, not Flee, while the unit is fleeing.
  // Sets the animation speed relative to the battle speed, for units that are faster or slower than usual.
  void SetAnimatorSpeed(float speed);
  // For close-ups: plays the animation in slow motion and exaggerates the breathing. 1 restores the normal speed.
  void SetSlowMotion(float speed);
  void PauseAnimator();                           // Stops the animation until its speed is set again.
  void SetAnimatorSpeedExtern();                  // Call this after a pause, and when the battle speed has changed.
  void SetIdleSpeedMultiplier(float multiplier);  // 0 freezes the unit, 1 is the normal speed.
  float Step() const;                             // The duration of this frame in battle time. 0 during a pause.
  void KillAfterLostBattle();  // Plays the death animation. Later calls to SetAnimationState are ignored.
  bool IsDead() const;
  float Weight() const { return BoxDef.x * BoxDef.y / 1.2f; }  // Relative to a goblin's weight.
  bool IsGiant() const { return Type == VisType::Unit && Weight() > 4.5f; }

  // Moves the visible body along the lane, so that neighbours don't overlap. Its position in the simulation doesn't
  // change.
  void SetTargetOffset(float x);
  float LaneOffset() const;

  // Called by the battle.
  void OnStruckBy(const Visual& attacker);  // Stores whether the hit comes from behind. Call this before OnDamage.
  void OnDamage(int amount);                // Call this after Health has changed.
  void OnHealed();
  float TimeSinceHurt() const { return timeSinceHurt; }  // Seconds since the last damage.
  // Throws the body into the air, away from the position `origin`. Heavy bodies don't fly as high. A living summoner,
  // or a body that has just been thrown, only hops.
  void Throw(float height, float origin);
  void Cheer();
  int HealthInPercentage() const;  // At least 1 if the unit is alive.
  void OnBecameVisible();          // Called when the body enters the battle camera's view.
  void OnBecameInvisible();

  // Events. Reset removes all listeners of the first three.
  Event<Visual&> OnVisualDestroyed;  // Sent before the body is returned to its pool.
  Event<Visual&> OnVisualDamaged;    // Despite its name, sent when the unit dies, including after a lost battle.
  Event<Visual&, float /*health, 0 to 1*/> OnVisualHit;

  // Sent by the animation: just before an attack hits, when it hits, and when the unit begins to fall. Summoners also
  // send AttackSignal when they play a card. Reset doesn't remove the listeners of these events or of the next three.
  Event<> AttackSignal, ImpactSignal, DeathSignal;
  Event<Visual&, const std::string& /*trigger*/> AnimatorTriggerAction;
  Event<Visual&> BecameVisibleAction, BecameInvisibleAction;
  Event<const VisualEffectParam&> AnimStartEffect, AnimEndEffect;  // Handled by the effect manager until Reset.

  // Appearance.
  void SetSick(bool sick) { motion.SetSick(sick); }  // Makes the head droop.
  // Changes the body's size and position for an effect. {1, 1} and {} restore the original ones.
  void SetBodyTransform(Vector2 size, Vector2 shift) { motion.SetBodyTransform(size, shift); }
  CommonSpriteData CommonReset;
  void SetMood(Face face);  // Sets the facial expression after the battle, for example Happy for a winner.
  void StartEffectOnVisual(std::string id, Ref<Engine::Object> effect, std::string container, bool worldSpace = false,
                           float scale = 1, Color tint = {}, std::any customData = {});
  std::vector<std::string> RegisteredEffects;  // IDs of effects that end when the body returns to its pool.
  void RegisterStatusEffect(std::string id) { RegisteredEffects.push_back(std::move(id)); }
  void UnregisterStatusEffect(std::string_view id);
  void DisableAllParticleEffects();
  void SetMaterial(Ref<const Engine::Material> material);
  void ChangeMaterialEffect(float amount);
  // Shows a sign on the ground. Meant for perks that the player triggers, of which there are currently none.
  void ActivateManualPerk();
  void DeactivateManualPerk();
  bool HasManualPerkActive = false;

  std::vector<Ref<Addon>> AddonList;
  template <class T>
  Ref<T> GetAddon() const {
    for (const Ref<Addon>& addon : AddonList) {
      if (T* found = addon ? Engine::Cast<T>(addon.Get()) : nullptr) return found;
    }
    return nullptr;
  }
  void InsertAddon(Ref<Addon> addon) { AddonList.push_back(addon); }
  template <class T>
  void RemoveAddon() {
    std::erase(AddonList, Ref<Addon>(GetAddon<T>()));
  }
  std::vector<Ref<IValueChangeReactor>> ValueChangeReactors;

  // Set by the JSON template.
  Vector2 BoxDef = {1, 1.5f};     // Width and height of the area that can be hit and touched.
  Vector2 UiBoxDef;               // Used instead of BoxDef in windows, unless it is {0, 0}.
  bool KeepBBOXAnimated = false;  // For long necks and tentacles: the centre of the body follows the head.
  bool ExtraBig = false;          // Close-ups zoom in less on the body.
  float WalkSpeed = 0;            // The walking speed of the animation. 0 if the body has no feet on the ground.
  std::vector<Ref<Engine::Object>> Pois;
  std::vector<PoiVec2> PoisVec;
  FIELDS(Type, BoxDef, UiBoxDef, KeepBBOXAnimated, ExtraBig, WalkSpeed, Pois, PoisVec)

  // Called by animation clips.
  void OnAttackEvent();
  void OnImpactEvent();
  void OnDeath();
  void OnStartEffectEvent(const Engine::ClipEvent& event);
  void OnEndEffectEvent(const Engine::ClipEvent& event);
  void OnTrailEffectStart(const Engine::ClipEvent& event);
  void OnTrailEffectEnd(const Engine::ClipEvent& event);
  void OnSfxEvent(const Engine::ClipEvent& event);
  void OnGroundTouchEvent();
  void OnAnimationStart();
  void OnDeathFadeStart();
  CALLABLE(OnAttackEvent, OnImpactEvent, OnDeath, OnStartEffectEvent, OnEndEffectEvent, OnTrailEffectStart,
           OnTrailEffectEnd, OnSfxEvent, OnGroundTouchEvent, OnAnimationStart, OnDeathFadeStart)

  void Created() override;
  void LateFrame() override;

protected:
  // Converts `Position` to the point in the world where the body's pivot is placed.
  virtual Vector2 PathPoint() const;
  void MoveTo(Vector2 position);
  float height = 0;

private:
  Ref<Lib::Vis::Spline> path;
  float pathOffset = 0;
  void FindShadow();
  void AddRuntimePois();  // Adds the attachment points that aren't in the template files.
  void ShowSideColors(Battle::CombatSide side);
  void UpdateLookDirection(bool includeNeutral = false);
  void UpdateWalk();
  void Walk(int direction);
  void SetWalkPace(float pace);  // 1 is the animation clip's own speed.
  void UpdateKnockback();
  void UpdateShadow();
  void UpdateVisibility();
  void OnAnimStateEnter(const Engine::StateRelay& state);
  void OnAnimStateExit(const Engine::StateRelay& state);
  void NotifyReactors();
  void UpdateMood();
  bool HasLowHealth() const;
  bool IsCowering() const;

  Vector2 pivot;  // In the object's local coordinates.
  Ref<Engine::Object> head, torso;
  Ref<Figure> figure;
  Ref<Engine::SpriteRenderer> shadow;
  Ref<Engine::SpriteRenderer> ring;
  Ref<Engine::Renderer> visibilityRenderer;  // Used to find out whether the body is visible.
  Vector3 centerToHead;
  Vis::BodyMotion motion;
  Vis::Faces faces;
  Vis::Flight flight;
  float throwVelocity = 0;  // Horizontal speed while the body is thrown. Positive is forwards.
  float timeSinceHurt = 100, timeSinceThrow = 100;
  Face resultFace = Face::Neutral;
  int fearCount = 0;
  float standingTorsoHeight = 0;  // Height of the torso above the shadow when the body is standing.
  Vector2 shadowSize;
  float animatorSpeed = 1;
  float previousVisualPosition = 0;  // The visible position on the lane in the last frame.
  float speed = 0;                   // The visible walking speed.
  float previousPosition = 0;        // The value of Position in the last frame.
  float attackOffset = 0;            // The value of LaneOffset at the start of the current attack.
  bool isHitFromBehind = false;      // Whether the next hit comes from behind.
  bool hasPendingTrigger = false;    // True until the animator enters the new state. Always false for Move.
  bool isPaused = false;
  bool isFrozen = false;
  int flipCounter = 0;      // Negative if effects have turned the body around.
  int sideChangeCount = 0;  // The number of active spells that make the unit fight for the other side.
  bool isVisible = false;
  bool ignoresStates = false;
};

}  // namespace App::Vis
