#include "figure/flight.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace App::Vis {

namespace {

constexpr float gravity = 24;
constexpr float maxHopHeight = 0.55f, hopLean = 20;  // Below this height, the body only hops and lands on its feet.
constexpr float lyingAngle = 82;                     // In degrees.
constexpr float bounceRatio = 0.14f, bounceTime = 0.2f, riseTime = 0.3f;

float SmoothStep(float progress) { return progress * progress * (3 - 2 * progress); }

}  // namespace

void Flight::Init(Engine::Object& body, float newBodyHeight) {
  figure = body.Find("Figure", "Build");
  torso = body.Find("Unit-Torso");
  bodyHeight = newBodyHeight;
}

void Flight::Start(float flightHeight, bool standsUpAgain) {
  if (!figure) return;
  peakHeight = flightHeight;
  shouldStandUp = standsUpAgain;
  elapsed = 0;
}

bool Flight::IsTumbling() const { return peakHeight >= maxHopHeight && elapsed < AirTime(); }

float Flight::AirTime() const { return 2 * std::sqrt(2 * peakHeight / gravity); }

void Flight::LateFrame(float step) {
  if (!IsFlying()) return;
  elapsed += step;
  float airTime = AirTime(), progress = std::min(elapsed / airTime, 1.f);
  float lift = 4 * peakHeight * progress * (1 - progress);  // A parabola that reaches peakHeight in the middle.
  float standingHeight = bodyHeight / 2, lyingHeight = 0.2f * bodyHeight;  // Heights of the body's centre.
  if (peakHeight < maxHopHeight) {
    if (progress == 1) return Stop();
    return SetPose(standingHeight + lift, hopLean * std::sin(std::numbers::pi_v<float> * progress));
  }
  if (!shouldStandUp) {  // The death animation already makes the body fall, so no landing is needed here.
    if (progress == 1) return Stop();
    return RotateAroundTorso(lift, 360 * progress);
  }

  if (progress < 1) return SetPose(Lerp(standingHeight, lyingHeight, progress) + lift, (360 + lyingAngle) * progress);

  // The body bounces once, and then stands up.
  float timeSinceLanding = elapsed - airTime;
  float riseProgress = std::clamp((timeSinceLanding - bounceTime) / riseTime, 0.f, 1.f);
  if (riseProgress == 1) return Stop();
  float bounceProgress = std::min(timeSinceLanding / bounceTime, 1.f);
  float bounceHeight = 4 * bounceRatio * peakHeight * bounceProgress * (1 - bounceProgress);
  float uprightness = SmoothStep(riseProgress);
  SetPose(Lerp(lyingHeight, standingHeight, uprightness) + bounceHeight, lyingAngle * (1 - uprightness));
}

// Rotates the figure around its centre. `centerHeight` is the height of the centre above the ground.
void Flight::SetPose(float centerHeight, float angle) {
  float scale = std::abs(figure->Parent()->Scale().y);
  if (scale == 0) return;
  float radians = angle * std::numbers::pi_v<float> / 180, halfHeight = bodyHeight / 2;
  figure->SetLocalPosition(
      {halfHeight * std::sin(radians) / scale, (centerHeight - halfHeight * std::cos(radians)) / scale});
  figure->SetLocalRotation(angle);
}

// Rotates a dying figure around its torso, because the death animation moves the torso at the same time.
void Flight::RotateAroundTorso(float lift, float angle) {
  float scale = std::abs(figure->Parent()->Scale().y);
  if (scale == 0 || !torso) return;
  Vector3 center = figure->ToLocal(torso->Position());
  float radians = angle * std::numbers::pi_v<float> / 180, sin = std::sin(radians), cos = std::cos(radians);
  figure->SetLocalPosition(
      {center.x - (cos * center.x - sin * center.y), center.y - (sin * center.x + cos * center.y) + lift / scale});
  figure->SetLocalRotation(angle);
}

void Flight::Stop() {
  if (!IsFlying()) return;
  peakHeight = 0;
  figure->SetLocalPosition({});
  figure->SetLocalRotation(0);
}

}  // namespace App::Vis
