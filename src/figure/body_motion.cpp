#include "figure/body_motion.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <string_view>

#include "framework/scene_objects.h"

namespace App::Vis {

using Engine::Object;

namespace {

constexpr float holdTime = 0.08f, releaseTime = 0.1f;  // The phases of a hit stop, in seconds.
constexpr float dropHeight = 1.6f, dropTime = 0.2f, growTime = 0.25f;
constexpr float recoilFrequency = 21;    // Angular frequency of the limbs' spring.
constexpr float recoilDistance = 0.16f;  // How far a very strong hit pushes the body back.
constexpr float breathFrequency = 4.5f;
constexpr float headLag = 0.06f, sickBlendTime = 0.25f, flungBlendTime = 0.12f;

}  // namespace

void BodyMotion::Init(Object& body, float bodyWeight, Ref<Object> groundPoint) {
  ground = groundPoint;
  weight = std::clamp(bodyWeight, 0.5f, 4.f);
  bodyRoot = body.Find("Build");
  if (!bodyRoot) return;
  shadow = bodyRoot->Find("Shadow");
  rootPosition = bodyRoot->LocalPosition();
  rootScale = bodyRoot->LocalScale();
  if (shadow) shadowPosition = shadow->LocalPosition();

  std::vector<Ref<Object>> torsos;  // Some bodies consist of several creatures.
  Kelvar::FindAllDeep(*bodyRoot, "Unit-Torso", torsos);
  hasLegs = false;  // Wings count as legs. Bodies with legs drop onto the field; all others grow out of the ground.
  Kelvar::RunOnChildrenRecursive(
      bodyRoot, [&](Object& part) { hasLegs |= part.Name.starts_with("Leg") || part.Name.starts_with("Wing"); });
  for (const Ref<Object>& torso : torsos) {
    Kelvar::RunOnChildrenRecursive(torso, [&](Object& part) { upperJoints.push_back({.Part = &part}); });
  }
  FindLimbs(*bodyRoot);
}

void BodyMotion::FindLimbs(Object& body) {
  static const std::map<std::string_view, Limb> limbsByName = {
      {"Unit-Torso", {.RecoilAngle = 17, .SickAngle = -8}},
      {"Unit-Head", {.RecoilAngle = 15, .SickAngle = -13, .IsDelayed = true}},
      {"Neck", {.RecoilAngle = 16, .SickAngle = -12}},
      {"ArmFront", {.RecoilAngle = 34, .SickAngle = -14, .FlungAngle = 95}},
      {"ArmBack", {.RecoilAngle = -34, .SickAngle = -10, .FlungAngle = -95}},
      {"LegFront", {.FlungAngle = 36}},
      {"LegBack", {.FlungAngle = -36}},
      {"Tail", {.RecoilAngle = -24, .SickAngle = 14, .IsDelayed = true}}};
  bool hasArms = false, hasFourLegs = false;
  Kelvar::RunOnChildrenRecursive(&body, [&](Object& part) {
    hasArms |= part.Name == "ArmFront";
    hasFourLegs |= part.Name == "LegBackFar";
    auto found = limbsByName.find(part.Name);
    if (found == limbsByName.end()) return;
    limbs.push_back(found->second);
    limbs.back().Part = &part;
  });
  // Bodies with neither arms nor four legs don't bend. Instead, they lean and are squashed as a whole (see ReactToHit).
  if (!hasArms && !hasFourLegs) limbs.clear();
  for (Limb& limb : limbs) {
    if (hasFourLegs && limb.Part->Name == "Unit-Torso") {  // A torso that rests on four legs bends less.
      limb.RecoilAngle = 5;
      limb.SickAngle = -3;
    }
  }
}

void BodyMotion::StartHitStop() {
  // Allow only one hit stop until Reset is called. Otherwise, a unit that is hit by many archers would stand still
  // much of the time.
  if (hasHadHitStop) return;
  hasHadHitStop = true;
  hitStopTime = 0;
  isNewHitStop = true;
}

void BodyMotion::ReactToHit(float strength, bool fromBehind) {
  if (arrival != Arrival::None) return;
  constexpr float leastForce = 0.45f;  // The minimum force, so that even a weak hit is visible.
  float force = std::clamp(leastForce + 2.5f * strength, 0.f, 1.f) / std::sqrt(weight);
  if (limbs.empty()) {
    squashVelocity = std::max(squashVelocity, 5 * force);
    lean = std::max(lean, 11 * force);
  } else if (std::abs(recoil) < force) {
    // Weaker hits are ignored while the body is still reacting to the last one. Otherwise, a unit under constant attack
    // would never stand upright again.
    constexpr float dampedPeak = 0.62f;  // Because of its damping, the spring reaches only this fraction of the force.
    recoilVelocity = (fromBehind ? -1.f : 1.f) * force * recoilFrequency / dampedPeak;
  }
  isMoving = true;
  if (strength > 0.04f) StartHitStop();
}

void BodyMotion::StartEntrance(float delay) {
  arrival = hasLegs ? Arrival::Drop : Arrival::Grow;
  entranceTime = -delay;
  isMoving = true;
}

void BodyMotion::SetBodyTransform(Vector2 newScale, Vector2 newShift) {
  effectScale = newScale;
  effectShift = newShift;
  isMoving = true;
}

// Sets the offset that the body walks to. If a unit should stay in place on the screen while the simulation moves it,
// `offset` changes in small steps to compensate. These steps are applied immediately, not at walking speed, so that the
// result doesn't depend on the frame rate.
void BodyMotion::SetTargetOffset(float offset) {
  constexpr float walkingStep = WalkingSpeed / 30;  // The simulation runs at about 30 steps per second.
  isMoving |= laneOffset != offset;
  bool staysInPlace = laneOffset == targetOffset && std::abs(offset - laneOffset) < walkingStep;
  bool isHidden = arrival != Arrival::None && entranceTime <= 0;
  if (staysInPlace || isHidden) laneOffset = offset;
  targetOffset = offset;
}

void BodyMotion::SetBreathing(bool shouldBreathe) {
  isBreathing = shouldBreathe;
  breathTime = 0;
  isMoving = true;
}

void BodyMotion::TurnAround() {
  laneOffset = -laneOffset;
  targetOffset = -targetOffset;
  isMoving = true;
}

void BodyMotion::Reset() {
  effectScale = {1, 1};
  effectShift = {};
  laneOffset = targetOffset = 0;
  recoil = recoilVelocity = delayedRecoil = sickness = 0;
  isSick = isFlung = isBreathing = false;
  flungAmount = 0;
  hasHadHitStop = false;
  hitStopTime = 1;  // The last hit stop is over.
  arrival = Arrival::None;
  squash = squashVelocity = lean = 0;
  isMoving = true;
  LateFrame(0);  // Moves the body back immediately.
}

void BodyMotion::LateFrame(float step) {
  breathTime += step;
  if (hitStopTime < holdTime + releaseTime) HoldUpperBody(step);
  if (isMoving) UpdateRoot(step);
  BendLimbs(step);
}

void BodyMotion::HoldUpperBody(float step) {
  // 1 during `holdTime`, then falls to 0 during `releaseTime`.
  float holdStrength = std::clamp((holdTime + releaseTime - hitStopTime) / releaseTime, 0.f, 1.f);
  hitStopTime += step;
  if (hitStopTime >= holdTime + releaseTime) holdStrength = 0;  // This is the last call for this hit stop.
  for (Joint& joint : upperJoints) {
    Object* part = joint.Part.Get();
    if (!part) continue;
    joint.Animated = {part->LocalPosition(), part->LocalScale(), part->LocalRotation()};
    if (isNewHitStop) joint.Held = joint.Animated;
    part->SetLocalPosition(Lerp(joint.Animated.Position, joint.Held.Position, holdStrength));
    part->SetLocalScale(Lerp(joint.Animated.Scale, joint.Held.Scale, holdStrength));
    part->SetLocalRotation(Lerp(joint.Animated.Rotation, joint.Held.Rotation, holdStrength));
  }
  isNewHitStop = false;
  isPoseHeld = true;
}

void BodyMotion::BendLimbs(float step) {
  sickness = std::clamp(sickness + (isSick ? step : -step) / sickBlendTime, 0.f, 1.f);
  flungAmount = std::clamp(flungAmount + (isFlung ? step : -step) / flungBlendTime, 0.f, 1.f);
  delayedRecoil += (recoil - delayedRecoil) * std::min(step / headLag, 1.f);
  bool isStill = sickness == 0 && flungAmount == 0 && !isBreathing;
  if (isStill && std::abs(recoil) < 0.04f && std::abs(delayedRecoil) < 0.04f) return;  // Too little to be visible.
  isBent = true;
  float sway = isBreathing ? 0.15f * std::sin(breathFrequency * breathTime) : 0;
  for (Limb& limb : limbs) {
    if (!limb.Part) continue;
    limb.AnimatedRotation = limb.Part->LocalRotation();
    float swing = (limb.IsDelayed ? delayedRecoil : recoil) + sway;
    float angle = swing * limb.RecoilAngle + sickness * limb.SickAngle + flungAmount * limb.FlungAngle;
    limb.Part->SetLocalRotation(limb.AnimatedRotation + angle);
  }
}

// Undoes all changes to the pose after rendering, because the animation computes the next pose from the last one.
void BodyMotion::RestorePose() {
  if (isBent) {
    for (const Limb& limb : limbs) {
      if (limb.Part) limb.Part->SetLocalRotation(limb.AnimatedRotation);
    }
  }
  if (isPoseHeld) {
    for (const Joint& joint : upperJoints) {
      if (!joint.Part) continue;
      joint.Part->SetLocalPosition(joint.Animated.Position);
      joint.Part->SetLocalScale(joint.Animated.Scale);
      joint.Part->SetLocalRotation(joint.Animated.Rotation);
    }
  }
  isBent = isPoseHeld = false;
}

BodyMotion::EntrancePose BodyMotion::UpdateEntrance(float step) {
  EntrancePose pose;
  entranceTime += step;
  float progress = std::clamp(entranceTime / (arrival == Arrival::Drop ? dropTime : growTime), 0.f, 1.f);
  if (arrival == Arrival::Drop) pose.Lift = dropHeight * (1 - progress * progress);
  pose.Growth = arrival == Arrival::Drop ? std::min(4 * progress, 1.f) : progress;
  // The simulation first places a new unit at its summoner's position, and only moves it to its own position in the
  // next simulation step. Hide the unit until then.
  if (entranceTime <= step) pose.Growth = 0;
  if (progress < 1) {
    squash = arrival == Arrival::Drop ? -0.1f : 0;  // A falling body is stretched.
  } else {
    arrival = Arrival::None;
    squashVelocity = 3.5f + 1.5f * std::min(weight, 2.f);  // Squashes the body for a moment.
  }
  return pose;
}

void BodyMotion::UpdateRoot(float step) {
  if (!bodyRoot) return;
  auto [lift, growth] = arrival == Arrival::None ? EntrancePose() : UpdateEntrance(step);
  if (arrival == Arrival::None) SimulateSprings(step);
  laneOffset = laneOffset < targetOffset ? std::min(laneOffset + WalkingSpeed * step, targetOffset)
                                         : std::max(laneOffset - WalkingSpeed * step, targetOffset);
  bool isSquashed = std::abs(squash) > 0.002f || std::abs(squashVelocity) > 0.05f;
  bool isRecoiling = std::abs(recoil) > 0.005f || std::abs(recoilVelocity) > 0.1f;
  isMoving =
      arrival != Arrival::None || isSquashed || isRecoiling || lean > 0.2f || laneOffset != targetOffset || isBreathing;
  // Ignore movements that are too small to be visible, so that the body comes to rest.
  if (!isMoving) squash = squashVelocity = lean = recoil = recoilVelocity = 0;

  lift += effectShift.y;
  if (isBreathing) growth *= 1 + 0.025f * std::sin(breathFrequency * breathTime);
  bodyRoot->SetLocalPosition(
      {rootPosition.x + effectShift.x + laneOffset - recoilDistance * recoil, rootPosition.y + lift, rootPosition.z});
  bodyRoot->SetLocalScale({rootScale.x * (1 + 0.8f * squash) * effectScale.x,
                           rootScale.y * (1 - squash) * growth * effectScale.y, rootScale.z});
  bodyRoot->SetLocalRotation(lean);
  if (ground) ground->SetLocalX(laneOffset);
  if (!shadow) return;
  // Keep the shadow flat on the ground, although it is a child of the body.
  float scaleY = bodyRoot->LocalScale().y;
  shadow->SetLocalY(shadowPosition.y - (scaleY != 0 ? lift / scaleY : 0));
  shadow->SetLocalRotation(-lean);
}

// Simulates the springs in small steps, so that the result doesn't depend on the frame rate.
void BodyMotion::SimulateSprings(float step) {
  constexpr float maxSubstep = 0.016f;
  float squashFrequency = 24 / std::sqrt(weight);  // Heavy units swing more slowly.
  for (float remaining = step; remaining > 0; remaining -= maxSubstep) {
    float substep = std::min(remaining, maxSubstep);
    squashVelocity -= (squashFrequency * squashFrequency * squash + 0.9f * squashFrequency * squashVelocity) * substep;
    squash = std::clamp(squash + squashVelocity * substep, -0.15f, 0.3f);
    recoilVelocity -= (recoilFrequency * recoilFrequency * recoil + 0.75f * recoilFrequency * recoilVelocity) * substep;
    recoil += recoilVelocity * substep;
  }
  lean *= std::exp(-9 * step);
}

}  // namespace App::Vis
