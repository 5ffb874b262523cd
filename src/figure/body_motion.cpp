#include "figure/body_motion.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/core/random.h"
#include "framework/scene_objects.h"

namespace App::Vis {

using Engine::Object;

namespace {

constexpr float holdTime = 0.08f, letGoTime = 0.1f;  // Of the upper body, in seconds.
constexpr float dropHeight = 1.6f, dropTime = 0.2f, growTime = 0.25f;

}  // namespace

void BodyMotion::Begin(Object& body, float itsWeight) {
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
}

void BodyMotion::Hold() {
  if (sinceContact < 4 * holdTime) return;  // In a crowd of archers it must not freeze.
  sinceContact = 0;
  isNewContact = true;
}

void BodyMotion::Hit(float strength) {
  if (coming != Coming::No) return;
  float force = std::clamp(0.3f + 2.5f * strength, 0.f, 1.f) / std::sqrt(weight);
  flattening = std::max(flattening, 5 * force);
  lean = std::max(lean, 11 * force);
  isMoving = true;
  if (strength > 0.04f) Hold();
}

void BodyMotion::Arrive(float in) {
  coming = hasLegs ? Coming::Falls : Coming::Grows;
  float width = std::sqrt(weight);
  aside = hasLegs ? Engine::Random.Float(-0.28f, 0.28f) * width - 0.45f * std::max(width - 1, 0.f)
                  : 0;  // Large ones strike from farther away.
  sinceComing = -in;
  isMoving = true;
}

void BodyMotion::SetStance(Vector2 itsSize, Vector2 itsShift) {
  size = itsSize;
  shift = itsShift;
  isMoving = true;
}

void BodyMotion::Stop() {
  size = {1, 1};
  shift = {};
  aside = 0;
  sinceContact = 1;
  coming = Coming::No;
  flatness = flattening = lean = 0;
  isMoving = true;
  Late(0);
}

void BodyMotion::Late(float step) {
  if (sinceContact < holdTime + letGoTime) HoldUpperBody(step);
  if (isMoving) Spring(step);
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

// The animation builds its next pose on the last one: it has to find that as it left it.
void BodyMotion::Shown() {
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
    }
    lean *= std::exp(-9 * step);
  }
  isMoving = coming != Coming::No || std::abs(flatness) > 0.002f || std::abs(flattening) > 0.05f || lean > 0.2f;
  if (!isMoving) flatness = flattening = lean = 0;

  lift += shift.y;
  build->SetLocalPosition({buildPlace.x + shift.x + aside, buildPlace.y + lift, buildPlace.z});
  build->SetLocalScale(
      {buildSize.x * (1 + 0.8f * flatness) * size.x, buildSize.y * (1 - flatness) * grown * size.y, buildSize.z});
  build->SetLocalRotation(lean);
  if (!shadow) return;
  float height = build->LocalScale().y;
  shadow->SetLocalY(shadowPlace.y - (height != 0 ? lift / height : 0));
  shadow->SetLocalRotation(-lean);
}

}  // namespace App::Vis
