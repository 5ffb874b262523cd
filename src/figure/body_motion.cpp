#include "figure/body_motion.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <string_view>
#include <utility>

#include "framework/scene_objects.h"

namespace App::Vis {

using Engine::Object;

namespace {

constexpr float holdTime = 0.08f, letGoTime = 0.1f;  // Of the upper body, in seconds.
constexpr float dropHeight = 1.6f, dropTime = 0.2f, growTime = 0.25f;
constexpr float givingPace = 21;  // Of the limbs' spring.
constexpr float slide = 0.16f;    // How far a great blow pushes.
constexpr float breathingPace = 4.5f;
constexpr float headLater = 0.06f, sickTime = 0.25f, flingTime = 0.12f;

}  // namespace

void BodyMotion::Begin(Object& body, float itsWeight, Ref<Object> itsGround) {
  ground = itsGround;
  weight = std::clamp(itsWeight, 0.5f, 4.f);
  build = body.Find("Build");
  if (!build) return;
  shadow = build->Find("Shadow");
  buildPlace = build->LocalPosition();
  buildSize = build->LocalScale();
  if (shadow) shadowPlace = shadow->LocalPosition();

  std::vector<Ref<Object>> torsos;  // Some bodies are several figures.
  Kelvar::FindAllDeep(*build, "Unit-Torso", torsos);
  hasLegs = false;
  Kelvar::RunOnChildrenRecursive(
      build, [&](Object& part) { hasLegs |= part.Name.starts_with("Leg") || part.Name.starts_with("Wing"); });
  for (const Ref<Object>& torso : torsos) {
    Kelvar::RunOnChildrenRecursive(torso, [&](Object& part) { upper.push_back({.Part = &part}); });
  }
  FindLimbs(*build);
}

void BodyMotion::FindLimbs(Object& body) {
  static const std::map<std::string_view, Limb> known = {{"Unit-Torso", {.Gives = 17, .Hangs = -8}},
                                                         {"Unit-Head", {.Gives = 15, .Hangs = -13, .IsLate = true}},
                                                         {"Neck", {.Gives = 16, .Hangs = -12}},
                                                         {"ArmFront", {.Gives = 34, .Hangs = -14, .Flies = 95}},
                                                         {"ArmBack", {.Gives = -34, .Hangs = -10, .Flies = -95}},
                                                         {"LegFront", {.Flies = 36}},
                                                         {"LegBack", {.Flies = -36}},
                                                         {"Tail", {.Gives = -24, .Hangs = 14, .IsLate = true}}};
  bool hasArms = false, hasFourLegs = false;
  Kelvar::RunOnChildrenRecursive(&body, [&](Object& part) {
    hasArms |= part.Name == "ArmFront";
    hasFourLegs |= part.Name == "LegBackFar";
    auto found = known.find(part.Name);
    if (found == known.end()) return;
    limbs.push_back(found->second);
    limbs.back().Part = &part;
  });
  if (!hasArms && !hasFourLegs) limbs.clear();
  for (Limb& limb : limbs) {
    if (hasFourLegs && limb.Part->Name == "Unit-Torso") limb.Gives = 5, limb.Hangs = -3;  // It lies on its legs.
  }
}

void BodyMotion::Hold() {
  if (sinceContact < 4 * holdTime) return;  // In a crowd of archers it must not freeze.
  sinceContact = 0;
  isNewContact = true;
}

void BodyMotion::Hit(float strength, bool fromBehind) {
  if (coming != Coming::No) return;
  float force = std::clamp(0.45f + 2.5f * strength, 0.f, 1.f) / std::sqrt(weight);
  if (limbs.empty()) {
    flattening = std::max(flattening, 5 * force);
    lean = std::max(lean, 11 * force);
  } else if (std::abs(given) < force) {  // Under a hail of blows it still stands up.
    giving = (fromBehind ? -1.f : 1.f) * force * givingPace / 0.62f;
  }
  isMoving = true;
  if (strength > 0.04f) Hold();
}

void BodyMotion::Arrive(float in) {
  coming = hasLegs ? Coming::Falls : Coming::Grows;
  sinceComing = -in;
  isMoving = true;
}

void BodyMotion::SetStance(Vector2 itsSize, Vector2 itsShift) {
  size = itsSize;
  shift = itsShift;
  isMoving = true;
}

// Whoever stays where they are, though the battle moves them on, does so at all frame rates.
void BodyMotion::StepAside(float to) {
  constexpr float aStep = WalkingSpeed / 30;  // Of the battle.
  isMoving |= aside != to;
  bool stays = aside == goesAside && std::abs(to - aside) < aStep, isHidden = coming != Coming::No && sinceComing <= 0;
  if (stays || isHidden) aside = to;
  goesAside = to;
}

void BodyMotion::Breathe(bool deeply) {
  breathes = deeply;
  breath = 0;
  isMoving = true;
}

void BodyMotion::TurnRound() {
  aside = -aside;
  goesAside = -goesAside;
  isMoving = true;
}

void BodyMotion::Stop() {
  size = {1, 1};
  shift = {};
  aside = goesAside = 0;
  given = giving = givenLately = sickness = 0;
  isSick = isFlung = breathes = false;
  flung = 0;
  sinceContact = 1;
  coming = Coming::No;
  flatness = flattening = lean = 0;
  isMoving = true;
  Late(0);
}

void BodyMotion::Late(float step) {
  breath += step;
  if (sinceContact < holdTime + letGoTime) HoldUpperBody(step);
  if (isMoving) Spring(step);
  Bend(step);
}

void BodyMotion::HoldUpperBody(float step) {
  float held = std::clamp((holdTime + letGoTime - sinceContact) / letGoTime, 0.f, 1.f);
  sinceContact += step;
  if (sinceContact >= holdTime + letGoTime) held = 0;
  for (Joint& joint : upper) {
    Object* part = joint.Part.Get();
    if (!part) continue;
    joint.Animated = {part->LocalPosition(), part->LocalScale(), part->LocalRotation()};
    if (isNewContact) joint.Held = joint.Animated;
    part->SetLocalPosition(Lerp(joint.Animated.Position, joint.Held.Position, held));
    part->SetLocalScale(Lerp(joint.Animated.Scale, joint.Held.Scale, held));
    part->SetLocalRotation(Lerp(joint.Animated.Rotation, joint.Held.Rotation, held));
  }
  isNewContact = false;
  isHeld = true;
}

void BodyMotion::Bend(float step) {
  sickness = std::clamp(sickness + (isSick ? step : -step) / sickTime, 0.f, 1.f);
  flung = std::clamp(flung + (isFlung ? step : -step) / flingTime, 0.f, 1.f);
  givenLately += (given - givenLately) * std::min(step / headLater, 1.f);
  bool isStill = sickness == 0 && flung == 0 && !breathes;
  if (isStill && std::abs(given) < 0.04f && std::abs(givenLately) < 0.04f) return;  // Nobody would see it.
  isBent = true;
  float sway = breathes ? 0.15f * std::sin(breathingPace * breath) : 0;
  for (Limb& limb : limbs) {
    if (!limb.Part) continue;
    limb.Animated = limb.Part->LocalRotation();
    float turn = ((limb.IsLate ? givenLately : given) + sway) * limb.Gives + sickness * limb.Hangs + flung * limb.Flies;
    limb.Part->SetLocalRotation(limb.Animated + turn);
  }
}

// The animation builds its next pose on the last one: it has to find that as it left it.
void BodyMotion::Shown() {
  if (std::exchange(isBent, false)) {
    for (const Limb& limb : limbs) {
      if (limb.Part) limb.Part->SetLocalRotation(limb.Animated);
    }
  }
  if (!std::exchange(isHeld, false)) return;
  for (const Joint& joint : upper) {
    if (!joint.Part) continue;
    joint.Part->SetLocalPosition(joint.Animated.Position);
    joint.Part->SetLocalScale(joint.Animated.Scale);
    joint.Part->SetLocalRotation(joint.Animated.Rotation);
  }
}

void BodyMotion::Spring(float step) {
  if (!build) return;
  float lift = 0, grown = 1;
  if (coming != Coming::No) {
    sinceComing += step;
    float part = std::clamp(sinceComing / (coming == Coming::Falls ? dropTime : growTime), 0.f, 1.f);
    if (coming == Coming::Falls) lift = dropHeight * (1 - part * part);
    // The simulation lets a unit begin at its summoner and puts it into its place a step later. Nobody shall see that.
    grown = coming == Coming::Falls ? std::min(4 * part, 1.f) : part;
    if (sinceComing <= step) grown = 0;
    if (part < 1) {
      flatness = coming == Coming::Falls ? -0.1f : 0;
    } else {
      coming = Coming::No;
      flattening = 3.5f + 1.5f * std::min(weight, 2.f);
    }
  }

  float pace = 24 / std::sqrt(weight);  // Heavy ones sway slowly.
  if (coming == Coming::No) {
    for (float rest = step; rest > 0; rest -= 0.016f) {  // Alike at all frame rates.
      float now = std::min(rest, 0.016f);
      flattening -= (pace * pace * flatness + 0.9f * pace * flattening) * now;
      flatness = std::clamp(flatness + flattening * now, -0.15f, 0.3f);
      giving -= (givingPace * givingPace * given + 0.75f * givingPace * giving) * now;
      given += giving * now;
    }
    lean *= std::exp(-9 * step);
  }
  aside = aside < goesAside ? std::min(aside + WalkingSpeed * step, goesAside)
                            : std::max(aside - WalkingSpeed * step, goesAside);
  isMoving = coming != Coming::No || std::abs(flatness) > 0.002f || std::abs(flattening) > 0.05f || lean > 0.2f ||
             std::abs(given) > 0.005f || std::abs(giving) > 0.1f || aside != goesAside || breathes;
  if (!isMoving) flatness = flattening = lean = given = giving = 0;

  lift += shift.y;
  if (breathes) grown *= 1 + 0.025f * std::sin(breathingPace * breath);
  build->SetLocalPosition({buildPlace.x + shift.x + aside - slide * given, buildPlace.y + lift, buildPlace.z});
  build->SetLocalScale(
      {buildSize.x * (1 + 0.8f * flatness) * size.x, buildSize.y * (1 - flatness) * grown * size.y, buildSize.z});
  build->SetLocalRotation(lean);
  if (ground) ground->SetLocalX(aside);
  if (!shadow) return;
  float height = build->LocalScale().y;
  shadow->SetLocalY(shadowPlace.y - (height != 0 ? lift / height : 0));
  shadow->SetLocalRotation(-lean);
}

}  // namespace App::Vis
