#include "figure/flight.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace App::Vis {

namespace {

constexpr float gravity = 24;
constexpr float maxHopHeight = 0.55f, hopLean = 20;  // Up to this height, the body only hops and lands on its feet.
constexpr float lyingAngle = 82;                     // In degrees.
constexpr float bounceRatio = 0.14f, bounceTime = 0.2f, riseTime = 0.3f;

float SmoothStep(float part) { return part * part * (3 - 2 * part); }

}  // namespace

void Flight::Init(Engine::Object& body, float height) {
  figure = body.Find("Figure", "Build");
  torso = body.Find("Unit-Torso");
  bodyHeight = height;
}

void Flight::Start(float height, bool risesAgain) {
  if (!figure) return;
  peakHeight = height;
  shouldStandUp = risesAgain;
  seconds = 0;
}

bool Flight::IsTumbling() const { return peakHeight >= maxHopHeight && seconds < AirTime(); }

float Flight::AirTime() const { return 2 * std::sqrt(2 * peakHeight / gravity); }

void Flight::LateFrame(float step) {
  if (!IsFlying()) return;
  seconds += step;
  float air = AirTime(), part = std::min(seconds / air, 1.f);
  float lift = 4 * peakHeight * part * (1 - part), stands = bodyHeight / 2, lies = 0.2f * bodyHeight;
  if (peakHeight < maxHopHeight) {
    if (part == 1) return Stop();
    return SetPose(stands + lift, hopLean * std::sin(std::numbers::pi_v<float> * part));
  }
  if (!shouldStandUp) {  // The death animation already makes the body fall, so it needs no landing here.
    if (part == 1) return Stop();
    return TurnInTheAir(lift, 360 * part);
  }
  if (part < 1) return SetPose(Lerp(stands, lies, part) + lift, (360 + lyingAngle) * part);
  float sinceGround = seconds - air, up = std::clamp((sinceGround - bounceTime) / riseTime, 0.f, 1.f);
  if (up == 1) return Stop();
  float again = std::min(sinceGround / bounceTime, 1.f);
  SetPose(Lerp(lies, stands, SmoothStep(up)) + 4 * bounceRatio * peakHeight * again * (1 - again),
          lyingAngle * (1 - SmoothStep(up)));
}

// Rotates the figure around its centre. `middle` is the height of the centre above the ground.
void Flight::SetPose(float middle, float turn) {
  float size = std::abs(figure->Parent()->Scale().y);
  if (size == 0) return;
  float angle = turn * std::numbers::pi_v<float> / 180, half = bodyHeight / 2;
  figure->SetLocalPosition({half * std::sin(angle) / size, (middle - half * std::cos(angle)) / size});
  figure->SetLocalRotation(turn);
}

// Rotates a dying figure around its torso, because the death animation moves the torso at the same time.
void Flight::TurnInTheAir(float lift, float turn) {
  float size = std::abs(figure->Parent()->Scale().y);
  if (size == 0 || !torso) return;
  Vector3 middle = figure->ToLocal(torso->Position());
  float angle = turn * std::numbers::pi_v<float> / 180, sin = std::sin(angle), cos = std::cos(angle);
  figure->SetLocalPosition(
      {middle.x - (cos * middle.x - sin * middle.y), middle.y - (sin * middle.x + cos * middle.y) + lift / size});
  figure->SetLocalRotation(turn);
}

void Flight::Stop() {
  if (!IsFlying()) return;
  peakHeight = 0;
  figure->SetLocalPosition({});
  figure->SetLocalRotation(0);
}

}  // namespace App::Vis
