#include "figure/visual.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <utility>

#include "engine/core/random.h"
#include "engine/core/templates.h"
#include "engine/core/world.h"
#include "figure/bar.h"
#include "figure/color_filter_addon.h"
#include "figure/defs.h"
#include "figure/destruction_component.h"
#include "figure/figure.h"
#include "figure/placement.h"
#include "figure/prototype.h"
#include "motion/arrangement.h"
#include "motion/spline.h"
#include "motion/visual_utils.h"
#include "res/resource_manager.h"

namespace App::Vis {

using namespace Engine;
using Battle::AnimationStates;
using Battle::CombatSide;

namespace {

// Returns true if the point's name consists of `name` and the preset, such as "attack_gold" for the name "attack" and
// the preset "gold".
bool MatchesPreset(std::string_view point, std::string_view name, std::string_view preset) {
  return point.size() == name.size() + 1 + preset.size() && point.starts_with(name) && point[name.size()] == '_' &&
         point.ends_with(preset);
}

std::string_view PresetOf(const Visual& visual) {
  return visual.Prototype ? std::string_view(visual.Prototype->VisualPreset) : std::string_view();
}

constexpr std::string_view Back = "Back";  // The walking animation, played backwards.

std::string_view TriggerFor(AnimationStates state) {
  switch (state) {
    case AnimationStates::ToIdle: return Defs::Triggers::Idle;
    case AnimationStates::ToRunning: return Defs::Triggers::Move;
    case AnimationStates::ToStunned: return Defs::Triggers::Daze;
    case AnimationStates::ToDying: return Defs::Triggers::Die;
    case AnimationStates::ToAttacking: return Defs::Triggers::Attack;
    case AnimationStates::CharacterCast: return Defs::Triggers::Cast;
    case AnimationStates::CharacterSummon: return Defs::Triggers::Summon;
    default: return {};
  }
}

}  // namespace

void Visual::Created() {
  Object& body = *Owner();
  head = body.Find(Defs::Poi::Head);
  torso = body.Find("Unit-Torso");
  figure = body.FindInChildren<Figure>(Include::Inactive);
  Ref<Object> center = Poi(Defs::Poi::Center);
  if (head && center) {
    Pois.push_back(head);                                  // Effects such as "Stunned" are attached to it.
    centerToHead = head->Position() - center->Position();  // Used if KeepBBOXAnimated is set.
  }
  if (Ref<Object> point = Poi(Defs::Poi::Pivot)) {
    // A small random offset, so that two units at the same position can be distinguished.
    point->SetLocalX(point->LocalPosition().x + Random.Float(0, 0.05f));
    pivot = body.ToLocal(point->Position()).xy();
  }

  FindShadow();
  CommonReset.Add(&body);  // Also collects the body's sprites, which are used below.
  if (!CommonReset.Sprites.empty()) visibilityRenderer = CommonReset.Sprites.front().Renderer;
  faces.Init(CommonReset.SpriteSwappers);

  AnimatorWrapper = Vis::AnimatorWrapper(Get<Animator>());
  if (Ref<Animator> animator = Get<Animator>()) {
    for (const auto& relay : animator->Relays()) {
      relay->Entered.Add(this, [this](StateRelay& state, const StateInfo&) { OnAnimStateEnter(state); });
      relay->Left.Add(this, [this](StateRelay& state, const StateInfo&) { OnAnimStateExit(state); });
    }
  }

  if (Type != VisType::Projectile) {
    Ref<Object> ground = AddRuntimePoi(Defs::Poi::Ground, &body, {});
    // 1 for bodies of up to 2.1 x 1.7 units, and more for larger ones.
    float size = std::max({1.f, BoxDef.x / 2.1f, BoxDef.y / 1.7f});
    AddRuntimePoi(Defs::Poi::Size, ground, {})->SetLocalScale(size);
    motion.Init(body, Weight(), ground);
    flight.Init(body, BoxDef.y);
    World::Current().AfterDraw.Add(this, [this] { motion.RestorePose(); });
  }

  AddRuntimePois();
}

void Visual::AddRuntimePois() {
  AddRuntimePoi(Defs::Poi::TopCenter, Center(), {0, 0.5f * BoxDef.y});
  AddRuntimePoi(Defs::Poi::BottomCenter, Center(), {0, -0.5f * BoxDef.y});
  Vector3 iconOffset = {0, 0.6f * BoxDef.y};
  // Keep the icons above the health bar, so that both can be read.
  if (Ref<Object> bar = Poi(Defs::Poi::Bar))
    iconOffset.y = std::max(iconOffset.y, Center()->ToLocal(bar->Position()).y + 0.32f);
  AddRuntimePoi(Defs::Poi::StatusIcon, Center(), iconOffset);
  AddRuntimePoi(Defs::Poi::SfxVisual, Center(), {0, BoxDef.y});
  Poi(Defs::Poi::StatusIcon)->GetOrAdd<LayoutList>()->ItemSize = {0.75f, 0.75f, 0};
}

void Visual::FindShadow() {
  for (const Ref<SpriteRenderer>& sprite : Owner()->FindAllInChildren<SpriteRenderer>(Include::Inactive)) {
    if (sprite->Owner()->Name.find("Shadow") == std::string::npos) continue;
    shadow = sprite;
    shadow->Order = CommonSpriteData::GroundOrder - 1;  // Below the ring (see ShowSideColors).
    shadowSize = shadow->LocalBounds().Size();
    if (torso) standingTorsoHeight = torso->Position().y - shadow->Owner()->Position().y;
    return;
  }
}

// Shows which side the unit belongs to, with a coloured outline and a coloured ring on the ground.
void Visual::ShowSideColors(CombatSide side) {
  constexpr Color playerOutline{0.4f, 0.95f, 1.4f}, enemyOutline{1.35f, 0.42f, 0.34f};
  if (Type != VisType::Unit || !Context) return;  // In menus, there is no Context and no side.
  bool isPlayer = side == CombatSide::Player;
  if (figure) figure->OutlineColor = isPlayer ? playerOutline : enemyOutline;
  if (!shadow) return;
  if (!ring) {
    ring = Object::New("Ring", shadow->Owner())->Add<SpriteRenderer>();
    float scale = std::abs(shadow->Owner()->Scale().x / Owner()->Scale().x);
    // Wide enough to be visible beside wide bodies.
    float width = std::max(1.2f * shadowSize.x, 0.92f * BoxDef.x / scale);
    ring->Size = {width, 0.28f * width};
    ring->Order = CommonSpriteData::GroundOrder;
    CommonReset.Add(ring->Owner());
  }
  ring->Sprite =
      World::Current().Assets.Load<Sprite>(isPlayer ? "Sprites/Battle/RingPlayer" : "Sprites/Battle/RingEnemy");
}

void Visual::Init(Vis::Context& newContext) {
  Context = &newContext;
  SetAnimatorSpeed(1);
  if (Context->Effects) {
    AnimStartEffect.Add(
        this, [effects = Context->Effects](const VisualEffectParam& param) { effects->OnAnimStartEffect(param); });
    AnimEndEffect.Add(
        this, [effects = Context->Effects](const VisualEffectParam& param) { effects->OnAnimEndEffect(param); });
  }
  if (Type == VisType::Unit) Bar::Add(*this);
  if (Type == VisType::Projectile) return;
  ColorFilterAddon::Add(*this);

  if (Prototype && Prototype->DestructionComponent &&
      !Owner()->FindInChildren<DestructionComponent>(Include::Inactive)) {
    Instantiate(Prototype->DestructionComponent, Owner());
  }
  if (Owner()->FindInChildren<ActiveLimit>(Include::Inactive)) Owner()->GetOrAdd<ActiveLimitRoot>();
  ValueChangeReactors = Owner()->FindAllInChildren<IValueChangeReactor>(Include::Inactive);
  for (const auto& reactor : ValueChangeReactors) reactor->Init(HealthInPercentage(), *this, Context->Effects);
}

void Visual::OnAdd() {
  if (Ref<Bar> bar = GetAddon<Bar>()) bar->InitBar();
  NotifyReactors();
  if (Type == VisType::Unit) motion.StartEntrance();
  previousPosition = Position;  // Otherwise, UpdateKnockback would mistake the change of position for a push.
}

void Visual::Destroy() {
  if (FreeInPool() || Owner()->IsDying()) return;
  OnVisualDestroyed(*this);
  PoolableGameObject::Destroy();
}

// Restores the original look and removes the listeners that belong to the current unit, because the body will be reused
// for another unit or in a window.
void Visual::Reset() {
  if (Context && Context->Effects) {
    for (const std::string& id : std::exchange(RegisteredEffects, {})) Context->Effects->Cancel(id);
  }
  OnVisualDestroyed.Clear();
  OnVisualDamaged.Clear();
  OnVisualHit.Clear();
  AnimStartEffect.Clear();
  AnimEndEffect.Clear();
  DeactivateManualPerk();
  SetIdleSpeedMultiplier(1);
  if (Ref<Bar> bar = GetAddon<Bar>()) bar->HideImmediately();
  motion.Reset();
  faces.Reset();
  flight.Stop();
  timeSinceHurt = timeSinceThrow = 100;  // The body was neither hurt nor thrown recently.
  CommonReset.Reset();
  IsTurnedBack = false;
  SetTeam(CombatSide::Player);
  flipCounter = sideChangeCount = fearCount = 0;
  resultFace = Face::Neutral;
  path = nullptr;
  ignoresStates = false;
  isVisible = false;
  AnimatorTrigger.clear();
  Context = nullptr;
  Health = 0;
  SortingOrder = 0;  // CommonReset has already restored the renderers' sorting orders.
  SetAnimatorSpeed(1);
  if (ring) ring->Sprite = nullptr;
  if (figure) figure->OutlineColor.reset();
}

// ---------- Position

void Visual::UpdatePosition() {
  if (Context) MoveTo(PathPoint());
}

void Visual::MoveTo(Vector2 position) {
  Object& body = *Owner();
  Vector3 scale = body.LocalScale();
  body.SetPosition({position.x - pivot.x * scale.x, position.y - pivot.y * scale.y, body.Position().z});
}

Vector2 Visual::PathPoint() const { return {Position, path ? path->SampleAt(Position) + pathOffset : height}; }

void Visual::SetPath(Ref<Lib::Vis::Spline> newPath, float offsetY) {
  constexpr float sampleDistance = 0.075f;
  if (newPath && !newPath->HasSamples()) newPath->MakeSamples(sampleDistance);
  path = newPath;
  pathOffset = offsetY;
  UpdatePosition();
}

void Visual::SetPositionY(float y) {
  height = y;
  UpdatePosition();
}

Ref<Object> Visual::Poi(std::string_view name) {
  UpdatePosition();  // The caller may need the position of the point, which moves with the body.
  std::string_view preset = PresetOf(*this);
  Ref<Object> pointWithoutPreset;
  for (const Ref<Object>& point : Pois) {
    if (!point) continue;
    if (!preset.empty() && MatchesPreset(point->Name, name, preset)) return point;
    if (!pointWithoutPreset && point->Name == name) pointWithoutPreset = point;
  }
  return pointWithoutPreset;
}

const PoiVec2* Visual::PoiVec(std::string_view name) {
  UpdatePosition();
  std::string_view preset = PresetOf(*this);
  const PoiVec2* pairWithoutPreset = nullptr;
  for (const PoiVec2& pair : PoisVec) {
    if (!pair.PoiFrom || !pair.PoiTo) continue;
    if (!preset.empty() && MatchesPreset(pair.PoiTo->Name, name, preset)) return &pair;
    if (!pairWithoutPreset && pair.PoiFrom->Name == name) pairWithoutPreset = &pair;
  }
  return pairWithoutPreset;
}

// Returns the numbered pairs of points, such as "attack[0]" and "attack[1]", in numerical order. If there are such
// pairs for the body's preset, returns only those.
std::vector<const PoiVec2*> Visual::PoiVecList(std::string_view name) {
  UpdatePosition();  // The caller may need the positions of the points, which move with the body.
  std::string_view preset = PresetOf(*this);
  std::vector<std::pair<int, const PoiVec2*>> numberedPairs;
  auto collectNumbered = [&](const std::string& namePart) {
    for (const PoiVec2& pair : PoisVec) {
      if (!pair.PoiFrom || !pair.PoiTo || pair.PoiFrom->Name.find(namePart) == std::string::npos) continue;
      const std::string& pointName = pair.PoiFrom->Name;
      int number = 0;
      std::from_chars(pointName.data() + pointName.rfind('[') + 1, pointName.data() + pointName.size(), number);
      numberedPairs.emplace_back(number, &pair);
    }
  };
  if (!preset.empty()) collectNumbered(std::string(name) + "_" + std::string(preset) + "[");
  if (numberedPairs.empty()) collectNumbered(std::string(name) + "[");
  std::ranges::stable_sort(numberedPairs, {}, &std::pair<int, const PoiVec2*>::first);

  std::vector<const PoiVec2*> pairs;
  for (const auto& [number, pair] : numberedPairs) pairs.push_back(pair);
  if (!pairs.empty()) return pairs;
  // Without numbered pairs, use the pair "attack", regardless of `name`.
  if (const PoiVec2* unnumberedPair = PoiVec(Defs::Poi::Attack)) pairs.push_back(unnumberedPair);
  return pairs;
}

Ref<Object> Visual::AddRuntimePoi(std::string_view name, Ref<Object> parent, Vector3 offset) {
  if (Ref<Object> existingPoint = Poi(name)) return existingPoint;
  Ref<Object> point = Object::New(std::string(name), parent);
  point->SetLocalPosition(offset);
  Pois.push_back(point);
  return point;
}

Ref<Object> Visual::Center() {
  Ref<Object> center = Poi(Defs::Poi::Center);
  if (!center) center = Poi(Defs::Poi::Pivot);
  return center ? center : Ref<Object>(Owner());
}

Ref<Object> Visual::UiCenter() {
  Ref<Object> center = Poi(Defs::Poi::UiCenter);
  return center ? center : Center();
}

Rect Visual::Box(bool ui) {
  bool hasUiBox = ui && UiBoxDef != Vector2();
  Vector2 center = (hasUiBox ? UiCenter() : Center())->Position().xy();
  Vector2 size = hasUiBox ? UiBoxDef : BoxDef;
  Vector3 scale = Owner()->LocalScale();
  Vector2 halfSize{std::abs(size.x * scale.x) / 2, std::abs(size.y * scale.y) / 2};
  return Rect::Between(center - halfSize, center + halfSize);
}

// ---------- Facing direction

void Visual::SetTeam(CombatSide side) {
  Side = VisualSide = side;
  ShowSideColors(side);
  UpdateLookDirection(/*includeNeutral*/ true);
}

void Visual::SetVisualTeam(CombatSide side) {
  // Several effects can turn a body around at the same time. It only turns back when the last one has ended.
  flipCounter = std::min(flipCounter + (side == Side ? 1 : -1), 0);
  VisualSide = flipCounter < 0 ? Battle::FlipSide(Side) : Side;
}

void Visual::SetSideFlipped(bool isFlipped) {
  sideChangeCount = std::max(sideChangeCount + (isFlipped ? 1 : -1), 0);
  SetVisualTeam(isFlipped ? Battle::FlipSide(Side) : Side);
  ShowSideColors(ColorSide());
}

// Makes the body step aside, so that neighbours don't overlap. `x` is the distance from its position in the simulation.
// The walking animation only starts if the body has to move more than one step. During an attack, the body moves one
// step at most.
void Visual::SetTargetOffset(float x) {
  constexpr float stepLength = 0.5f, tolerance = 0.05f;
  float scale = Owner()->LocalScale().x;
  if (scale == 0 || isFrozen) return;
  float offset = x / scale;  // Relative to the size of the body. Positive is forwards.
  if (AnimatorWrapper.State() != Defs::Triggers::Attack || IsDead()) attackOffset = motion.LaneOffset();
  else offset = std::clamp(offset, attackOffset - stepLength, attackOffset + stepLength);
  motion.SetTargetOffset(offset);
  if (Type != VisType::Unit || IsDead()) return;
  if (AnimatorTrigger == Defs::Triggers::Move) return;  // UpdateWalk chooses the animation.
  float distance = offset - motion.LaneOffset();
  // Between `tolerance` and `stepLength`, keep the current animation: a walking body continues until it has arrived,
  // and a standing body doesn't start to walk for such a short distance.
  if (std::abs(distance) > tolerance && std::abs(distance) < stepLength) return;
  if (WalkSpeed > 0) SetWalkPace(BodyMotion::WalkingSpeed / WalkSpeed);
  if (distance > tolerance) Walk(1);
  else if (distance < -tolerance) Walk(-1);
  else Walk(0);
}

// Shows the walking animation: 1 is forwards, -1 is backwards (still facing the enemy), 0 is standing. Doesn't
// interrupt any other animation.
void Visual::Walk(int direction) {
  // In the order of `direction`, from -1 to 1.
  constexpr std::string_view walkingStates[] = {Back, Defs::Triggers::Idle, Defs::Triggers::Move};
  std::string_view state = AnimatorWrapper.State(), wantedState = walkingStates[direction + 1];
  if (fearCount > 0 || hasPendingTrigger) return;  // The unit is running away, or is about to start another animation.
  bool isStandingOrWalking = std::ranges::find(walkingStates, state) != std::end(walkingStates);
  if (state != wantedState && isStandingOrWalking && AnimatorWrapper.HasTrigger(wantedState))
    TriggerAnimState(wantedState);
}

float Visual::LaneOffset() const { return motion.LaneOffset() * Owner()->LocalScale().x; }

void Visual::OnFearApplied() {
  fearCount++;
  SetVisualTeam(Battle::FlipSide(Side));
  SetAnimationState(AnimationStates::ToRunning);
  UpdateMood();
}

void Visual::OnFearRemoved() {
  SetVisualTeam(Side);
  fearCount = std::max(fearCount - 1, 0);
  UpdateMood();
  if (fearCount == 0 && AnimatorWrapper.State() == Defs::Triggers::Flee)
    AnimatorWrapper.SetTrigger(Defs::Triggers::Move);
}

void Visual::UpdateLookDirection(bool includeNeutral) {
  if (VisualSide == CombatSide::Neutral && !includeNeutral) return;
  Vector3 scale = Owner()->LocalScale();
  bool looksLeft = (VisualSide == CombatSide::Enemy) != IsTurnedBack;
  float scaleX = looksLeft ? -std::abs(scale.x) : std::abs(scale.x);
  if (scaleX == scale.x) return;
  motion.TurnAround();
  attackOffset = -attackOffset;  // As with throwVelocity, positive is forwards.
  throwVelocity = -throwVelocity;
  Owner()->SetLocalScale({scaleX, scale.y, scale.z});
  UpdatePosition();
}

// ---------- Animation

void Visual::SetAnimationState(AnimationStates state) {
  std::string_view trigger = TriggerFor(state);
  if (ignoresStates || trigger.empty() || !AnimatorWrapper.HasAnimator()) return;
  if (state == AnimationStates::ToRunning) {
    AnimatorWrapper.SetFloat("walkMultiplier", Prototype ? Prototype->WalkSpeedMultiplier : 1);
    // Assume that the unit is already walking. Otherwise, UpdateWalk would show it standing until it has measured a
    // movement.
    speed = 1;
  }
  if (Ref<AnimationTriggerModifier> modifier = Get<AnimationTriggerModifier>()) {
    trigger = modifier->GetModifiedTrigger(trigger, AnimatorWrapper.State());
  }
  AnimatorTrigger = trigger;
  hasPendingTrigger = trigger != Defs::Triggers::Move;  // Until the new animation begins, Walk must not replace it.
  AnimatorTriggerAction(*this, AnimatorTrigger);
  bool isFleeing =
      fearCount > 0 && state == AnimationStates::ToRunning && AnimatorWrapper.HasTrigger(Defs::Triggers::Flee);
  AnimatorWrapper.SetTrigger(isFleeing ? Defs::Triggers::Flee : AnimatorTrigger);
}

void Visual::TriggerAnimState(std::string_view trigger) { AnimatorWrapper.SetTrigger(trigger); }

void Visual::SetAnimatorSpeed(float speed) {
  animatorSpeed = speed;
  SetAnimatorSpeedExtern();
}

void Visual::SetSlowMotion(float speed) {
  SetAnimatorSpeed(speed);
  motion.SetBreathing(speed < 1);
}

void Visual::PauseAnimator() {
  isPaused = true;
  AnimatorWrapper.SetSpeed(0);
}

void Visual::SetAnimatorSpeedExtern() {
  isPaused = false;
  AnimatorWrapper.SetSpeed(animatorSpeed * (Context ? Context->SpeedCoef : 1));
}

void Visual::SetIdleSpeedMultiplier(float multiplier) {
  isFrozen = multiplier == 0;
  if (Type == VisType::Unit) AnimatorWrapper.SetFloat("idleMultiplier", multiplier);
}

float Visual::Step() const { return isPaused ? 0 : Time.Step * (Context ? Context->SpeedCoef : 1); }

bool Visual::IsDead() const { return Health < 1 || AnimatorTrigger == Defs::Triggers::Die; }

void Visual::KillAfterLostBattle() {
  SetAnimationState(AnimationStates::ToDying);
  ignoresStates = true;
  Bar::Hide(*this);
  OnVisualDamaged(*this);  // Despite its name, this event means that the body has died.
}

// ---------- Per-frame updates

void Visual::LateFrame() {
  UpdatePosition();
  UpdateLookDirection();
  UpdateKnockback();
  flight.LateFrame(Step());
  motion.SetFlung(flight.IsTumbling());
  if (flight.IsTumbling()) motion.Push(throwVelocity * Step());
  motion.LateFrame(Step());
  UpdateWalk();
  faces.LateFrame(Step());
  timeSinceHurt += Step();
  timeSinceThrow += Step();
  UpdateShadow();
  if (KeepBBOXAnimated && head) {
    if (Ref<Object> center = Poi(Defs::Poi::Center)) center->SetPosition(head->Position() - centerToHead);
  }
  UpdateVisibility();
}

// Chooses the animation that matches the visible movement. For example, a unit that waits behind others stands still,
// although it is walking in the simulation.
void Visual::UpdateWalk() {
  constexpr float smoothingTime = 0.1f, standingSpeed = 0.12f, walkingSpeed = 0.25f, retreatingSpeed = -0.5f;
  float step = Step();
  float position = Position + LaneOffset();
  float forward = Owner()->LocalScale().x < 0 ? -1.f : 1.f;
  float distance = (position - previousVisualPosition) * forward;
  previousVisualPosition = position;
  if (step <= 0 || !Context || AnimatorTrigger != Defs::Triggers::Move) return;
  speed = Lerp(speed, distance / step, std::min(step / smoothingTime, 1.f));
  // Between the thresholds, keep the current animation to avoid constant switching.
  if (speed > walkingSpeed) Walk(1);
  else if (speed < retreatingSpeed) Walk(-1);
  else if (std::abs(speed) < standingSpeed) Walk(0);
  if (WalkSpeed > 0 && animatorSpeed > 0) SetWalkPace(std::abs(speed) / animatorSpeed / WalkSpeed);
}

// Throws a unit through the air when the simulation pushes it back. Otherwise, it would only slide.
void Visual::UpdateKnockback() {
  // Distances per simulation step. A walking unit moves less than `minPush`. A unit that moves more than `maxThrow` was
  // repositioned, not pushed.
  constexpr float minPush = 0.12f, minThrow = 0.3f, maxThrow = 1.2f;
  constexpr float hopHeight = 0.45f, throwHeight = 1.2f;
  float distance = (previousPosition - Position) * (Owner()->LocalScale().x < 0 ? -1.f : 1.f);
  previousPosition = Position;
  if (Type != VisType::Unit || distance < minPush || distance > maxThrow || IsDead()) return;
  Throw(distance < minThrow ? hopHeight : throwHeight, Position + LaneOffset());
}

void Visual::SetWalkPace(float pace) {
  AnimatorWrapper.SetFloat("walkMultiplier",
                           std::clamp(pace, 0.6f, 1.8f) * (Prototype ? Prototype->WalkSpeedMultiplier : 1));
}

// Makes the shadow smaller as the body rises.
void Visual::UpdateShadow() {
  if (!shadow || !torso || standingTorsoHeight < 0.001f) return;
  float height = torso->Position().y - shadow->Owner()->Position().y;
  shadow->Size = shadowSize * std::clamp(1 - 0.15f * (height / standingTorsoHeight - 1), 0.2f, 1.f);
}

void Visual::UpdateVisibility() {
  if (!Context || !visibilityRenderer || Type == VisType::Projectile) return;
  if (visibilityRenderer->IsVisible() == isVisible) return;
  isVisible = !isVisible;
  if (isVisible) OnBecameVisible();
  else OnBecameInvisible();
}

// ---------- Appearance

void Visual::SetMood(Face face) {
  resultFace = face;
  UpdateMood();
}

bool Visual::HasLowHealth() const { return MaxHealth > 0 && float(Health) < 0.3f * float(MaxHealth); }

// Returns true if the body should tremble when idle. Summoners with little health left do so until the battle is over.
bool Visual::IsCowering() const {
  return Type == VisType::Character && resultFace == Face::Neutral && HasLowHealth() && !IsDead();
}

void Visual::UpdateMood() {
  if (resultFace != Face::Neutral) faces.SetMood(resultFace);
  else faces.SetMood(fearCount > 0 || HasLowHealth() ? Face::Afraid : Face::Neutral);
  if (AnimatorWrapper.State() == "Afraid" && !IsCowering() && !IsDead()) TriggerAnimState(Defs::Triggers::Idle);
}

void Visual::UnregisterStatusEffect(std::string_view id) {
  auto found = std::ranges::find(RegisteredEffects, id);
  if (found != RegisteredEffects.end()) RegisteredEffects.erase(found);
}

void Visual::DisableAllParticleEffects() {
  for (const Ref<ParticleSystem>& particles : Owner()->FindAllInChildren<ParticleSystem>())
    particles->IsEmitting = false;
}

void Visual::SetMaterial(Ref<const Material> material) { CommonReset.SetMaterial(material); }

void Visual::ChangeMaterialEffect(float amount) {
  for (const CommonSpriteData::SpriteState& sprite : CommonReset.Sprites) {
    if (sprite.Renderer) sprite.Renderer->OwnMaterial().SetFloat("_EffectAmount", amount);
  }
}

void Visual::ActivateManualPerk() {
  Ref<Object> ground = Poi(Defs::Poi::BottomCenter);
  if (HasManualPerkActive || !ground) return;
  HasManualPerkActive = true;
  Ref<Object> sign = Instantiate(World::Current().Templates.Load("Prefabs/Battle/ManualPerk"), ground);
  Lib::Vis::Utils::SetSortingOrderOffsetAbove(*Owner(), *sign);
}

void Visual::DeactivateManualPerk() {
  if (!HasManualPerkActive) return;
  HasManualPerkActive = false;
  if (Ref<Object> sign = Poi(Defs::Poi::BottomCenter)->Find("ManualPerk")) sign->Destroy();
}

}  // namespace App::Vis
