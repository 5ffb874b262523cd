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

class Prototype;

enum class VisType { Unit, Character, Projectile };  // A character is a summoner.
ENUM_NAMES(VisType, Unit, Character, Projectile)

// Two points of a body that together are a direction: shots leave from the first one towards the second.
struct PoiVec2 {
  Ref<Engine::Object> PoiFrom, PoiTo;
  FIELDS(PoiFrom, PoiTo)
};

// Told how much health is left, in percent, whenever that changes: cracks in a wall, a broken mast.
class IValueChangeReactor {
public:
  virtual void Init(int value, Visual& visual, Ref<IEffectManager> effectManager) = 0;
  virtual void ValueChanged(int value) = 0;

protected:
  ~IValueChangeReactor() = default;
};

// The body of a unit, a summoner or a shot, on the root of its template. The simulation writes where it is, what it
// does and how well it is; the body shows it, and lets the blow be heard and seen when the clip strikes. It waits in a
// pool for its next fight. In a menu it has no Context, and so neither sounds, effects nor a bar.
class Visual : public Lib::Res::PoolableGameObject, public Battle::IVisualUnit {
public:
  // Coming and going. The factory writes these, then calls Init, and then writes the Id.
  Ref<Vis::Prototype> Prototype;
  VisType Type = VisType::Unit;
  int Stars = 1;
  bool UseHealthBar = false;
  bool PermanentBar = false;
  bool IsRooted = false;  // It can't be moved from its place.
  int SortingOrder = 0;   // What the factory has added to the orders of all its pictures.

  using PoolableGameObject::Init;
  void Init(Vis::Context& context);
  void OnAdd();                                // It has joined the battle's list of bodies.
  static constexpr float SummonDelay = 0.64f;  // Seconds: so long its summoner needs to call it.
  void OnSummoned() { motion.StartEntrance(SummonDelay); }
  bool IsArriving() const { return motion.IsArriving(); }  // It isn't to be seen yet, or still in the air.
  void Destroy() override;                                 // Back to its pool. Twice is harmless.
  void Reset() override;
  bool IsActive() const { return !FreeInPool(); }
  Ref<Vis::Context> Context;  // None outside of a battle.

  // Where it is. Position is the simulation's; the body follows in every frame, and as soon as one asks for its points.
  void UpdatePosition();
  float PositionY() const { return height; }
  void SetPositionY(float y);                               // Its depth on the lane.
  void SetPath(Ref<Lib::Vis::Spline> path, float offsetY);  // The ground rises and falls below it. None is level again.

  // Points and measures, in the world. With the prototype's VisualPreset "gold", "attack_gold" goes before "attack".
  Ref<Engine::Object> Poi(std::string_view name);  // None when it hasn't got it.
  const PoiVec2* PoiVec(std::string_view name);
  std::vector<const PoiVec2*> PoiVecList(std::string_view name);  // "attack[0]", "attack[1]", ... or just "attack".
  Ref<Engine::Object> AddRuntimePoi(std::string_view name, Ref<Engine::Object> on, Vector3 offset);
  Ref<Engine::Object> Center();
  Ref<Engine::Object> UiCenter();
  Rect Box(bool ui = false);

  // Which way it looks. Whoever is afraid runs home, until the last fear has ended.
  Battle::CombatSide Side = Battle::CombatSide::Player;
  Battle::CombatSide VisualSide = Battle::CombatSide::Player;
  void SetTeam(Battle::CombatSide side) override;
  void SetVisualTeam(Battle::CombatSide side);  // The other side turns it once more, its own takes one turn back.
  void ChangeSides(bool over);                  // Over to the others and back: it turns and wears their colours.
  Battle::CombatSide Colors() const { return sideChangeCount > 0 ? Battle::FlipSide(Side) : Side; }
  void OnFearApplied();
  void OnFearRemoved();

  // How it moves.
  Vis::AnimatorWrapper AnimatorWrapper;  // Its speed is that of SetAnimatorSpeed, nobody else's.
  void SetAnimationState(Battle::AnimationStates state) override;
  void TriggerAnimState(std::string_view trigger);  // As it is, whatever state it is in.
  std::string AnimatorTrigger;                      // The last one of SetAnimationState.
  void SetAnimatorSpeed(float speed);               // Its own, when it is hasted or slowed. The battle's comes on top.
  void SetSlowMotion(float speed);                  // It stands in the light, at so much of its speed, and breathes.
  void PauseAnimator();                             // It holds its pose...
  void SetAnimatorSpeedExtern();                  // ... until this, which also follows a change of the battle's speed.
  void SetIdleSpeedMultiplier(float multiplier);  // 0 while it is frozen.
  float Step() const;                             // How much of its time goes by in this frame: none in a pause.
  void KillAfterLostBattle();                     // It falls, and hears the simulation no more.
  bool IsDead() const;
  float Weight() const { return BoxDef.x * BoxDef.y / 1.2f; }  // 1 is a grown-up.
  bool IsGiant() const { return Type == VisType::Unit && Weight() > 4.5f; }

  // Only its picture steps aside, ahead or back on the lane, so that neighbours don't stand inside each other.
  void SetTargetOffset(float x);
  float LaneOffset() const;

  // What the battle tells it.
  void OnStruckBy(const Visual& attacker);  // Before OnDamage.
  void OnDamage(int amount);                // After Health was written.
  void OnHealed();
  float SinceHurt() const { return sinceHurt; }  // In seconds.
  void Throw(float height, float from);  // By a blast there. Heavy ones fly less high, and nobody twice in a row.
  void Cheer();
  int HealthInPercentage() const;  // At least 1 as long as it lives.
  void OnBecameVisible();          // It has come into sight of the battle's camera.
  void OnBecameInvisible();

  // What it tells others. They end with its fight.
  Event<Visual&> OnVisualDestroyed;  // Before it is taken apart.
  Event<Visual&> OnVisualDamaged;    // No health is left.
  Event<Visual&, float /*health, 0 to 1*/> OnVisualHit;
  Event<> AttackSignal, ImpactSignal, DeathSignal;  // The clip strikes, hits, lets it fall.

  // These stay.
  Event<Visual&, const std::string& /*trigger*/> AnimatorTriggerAction;
  Event<Visual&> BecameVisibleAction, BecameInvisibleAction;
  Event<const VisualEffectParam&> AnimStartEffect, AnimEndEffect;  // The battle's effect manager listens.

  // Looks.
  void SetSick(bool sick) { motion.SetSick(sick); }  // It hangs its head.
  void SetBodyTransform(Vector2 size, Vector2 shift) {
    motion.SetBodyTransform(size, shift);
  }  // {1, 1} and {} are its own.
  CommonSpriteData CommonReset;
  void SetMood(Face face);  // Its usual one from now on: it has won, or lost.
  void StartEffectOnVisual(std::string id, Ref<Engine::Object> effect, std::string container, bool worldSpace = false,
                           float scale = 1, Color tint = {}, std::any customData = {});
  std::vector<std::string> RegisteredEffects;  // Of its statuses, by id: they end with it.
  void RegisterStatusEffect(std::string id) { RegisteredEffects.push_back(std::move(id)); }
  void UnregisterStatusEffect(std::string_view id);
  void DisableAllParticleEffects();
  void SetMaterial(Ref<const Engine::Material> material);
  void ChangeMaterialEffect(float amount);
  void ActivateManualPerk();  // A sign on the ground: the player can touch it for its skill.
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

  // Of its template.
  Vector2 BoxDef = {1, 1.5f};     // Width and height of what can be hit and touched.
  Vector2 UiBoxDef;               // In windows; none is the same.
  bool KeepBBOXAnimated = false;  // Its centre goes along with its head: for necks and tentacles.
  bool ExtraBig = false;          // Scenes that come close step back for it.
  float WalkSpeed = 0;            // At which its feet don't slide. 0: it has none on the ground.
  std::vector<Ref<Engine::Object>> Pois;
  std::vector<PoiVec2> PoisVec;
  FIELDS(Type, BoxDef, UiBoxDef, KeepBBOXAnimated, ExtraBig, WalkSpeed, Pois, PoisVec)

  // Said by its clips.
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
  virtual Vector2 PathPoint() const;  // Where its place on the lane is to be seen.
  void MoveTo(Vector2 place);
  float height = 0;

private:
  Ref<Lib::Vis::Spline> path;
  float pathOffset = 0;
  void FindShadow();
  void ShowRing(Battle::CombatSide side);
  void UpdateLookDirection(bool alsoNeutral = false);
  void UpdateWalk();
  void Walk(int direction);
  void SetWalkPace(float itsPace);  // 1 is that of its clip.
  void UpdateKnockback();
  void UpdateShadow();
  void UpdateVisibility();
  void OnAnimStateEnter(const Engine::StateRelay& state);
  void OnAnimStateExit(const Engine::StateRelay& state);
  void NotifyReactors();
  void UpdateMood();
  bool HasLowHealth() const;
  bool IsCowering() const;

  Vector2 pivot;  // From the object's own place, as it stands unturned.
  Ref<Engine::Object> head, torso;
  Ref<Engine::SpriteRenderer> shadow;
  Ref<Engine::SpriteRenderer> ring;
  Ref<Engine::Renderer> picture;  // One that can be in sight.
  Vector3 centerToHead;
  Vis::BodyMotion motion;
  Vis::Faces faces;
  Vis::Flight flight;
  float throwVelocity = 0;  // So fast to the side, ahead is plus.
  float sinceHurt = 100, sinceThrown = 100;
  Face outcome = Face::Neutral;
  int fearCount = 0;
  float shadowHeight = 0;  // Of the torso above it, when the body stands.
  Vector2 shadowSize;
  float animatorSpeed = 1;
  float previousVisualPosition = 0;  // Where one saw it in the last frame.
  float speed = 0;                   // At which it walks.
  float previousPosition = 0;        // Position in the last frame.
  float attackOffset = 0;            // Where it stood aside as its blow began.
  bool isHitFromBehind = false;      // The next blow.
  bool hasPendingTrigger = false;    // Of the battle; its animator follows them in the next frame.
  bool isPaused = false;
  bool isFrozen = false;
  int flipCounter = 0;      // Below 0 it looks the other way.
  int sideChangeCount = 0;  // So many spells have brought it over.
  bool isVisible = false;
  bool ignoresStates = false;
};

}  // namespace App::Vis
