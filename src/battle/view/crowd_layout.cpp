#include "battle/view/crowd_layout.h"

#include <algorithm>
#include <cmath>

#include "battle/view/battle_factory.h"
#include "figure/bar.h"
#include "figure/defs.h"
#include "figure/visual.h"

namespace App::Vis {

namespace {

// How far the top of a unit should be above the top of the one in front of it.
constexpr float faceHeight = 0.7f;
constexpr float minDepthDifference = 0.15f;  // For a tall unit behind a small one.
// Two units cover each other if their distance along the lane is less than this share of half the sum of their widths.
constexpr float coveringWidth = 1.1f;
// How fast units move in depth, in world units per second. Those that stand drift so slowly that nobody notices.
constexpr float walkingSpeed = 0.9f, standingSpeed = 0.25f;
constexpr float approach = 1.5f;  // The speed for each unit of distance that is missing.
constexpr float tolerance = 0.06f;
constexpr int minOrderChange = 200;  // Changing it takes time, so ignore differences that nobody can see.

struct Unit {
  Visual* Body;
  float X, Depth;  // On the screen. A larger depth is further back.
  float HalfWidth, Height;
  bool IsWalking, IsHidden;
  float Push = 0, Weight = 0;  // The sum of all distances by which neighbours want to move it.
};

void Collect(const std::vector<Ref<Visual>>& bodies, std::vector<Unit>& units) {
  units.clear();
  for (const Ref<Visual>& body : bodies) {
    if (!body || body->Type != VisType::Unit || body->IsDead()) continue;
    Vector3 scale = body->Owner()->LocalScale();
    units.push_back({.Body = body.Get(),
                     .X = body->Position + body->LaneOffset(),
                     .Depth = body->PositionY(),
                     .HalfWidth = body->BoxDef.x * std::abs(scale.x) / 2,
                     .Height = body->BoxDef.y * scale.y,
                     .IsWalking = body->AnimatorWrapper.State() == Defs::Triggers::Move,
                     .IsHidden = body->IsHidden()});
  }
}

void PushApart(Unit& unit, Unit& other) {
  float reach = coveringWidth * (unit.HalfWidth + other.HalfWidth), distance = std::abs(unit.X - other.X);
  if (distance >= reach) return;
  // The taller one belongs further back, unless it is much nearer already.
  bool isBehind = unit.Depth + unit.Height > other.Depth + other.Height;
  Unit& behind = isBehind ? unit : other;
  Unit& inFront = isBehind ? other : unit;
  float wanted = std::clamp(faceHeight - (behind.Height - inFront.Height), minDepthDifference, faceHeight);
  float missing = wanted - (behind.Depth - inFront.Depth);
  if (missing <= 0) return;
  float weight = std::min(2 * (1 - distance / reach), 1.f);
  auto push = [&](Unit& pushed, const Unit& by, float direction) {
    if ((by.IsWalking || by.IsHidden) && !pushed.IsWalking && !pushed.IsHidden) return;  // It only walks past.
    pushed.Push += direction * weight * missing;
    pushed.Weight += weight;
  };
  push(behind, inFront, 1);
  push(inFront, behind, -1);
}

}  // namespace

void SpreadInDepth(const std::vector<Ref<Visual>>& bodies, float nearEdge, float farEdge) {
  static std::vector<Unit> units;  // Static, to reuse its memory in every frame.
  Collect(bodies, units);
  for (size_t i = 0; i < units.size(); i++) {
    for (size_t j = 0; j < i; j++) PushApart(units[i], units[j]);
  }
  for (const Unit& unit : units) {
    if (unit.Push == 0 || unit.Body->IsFrozen() || (unit.Body->IsRooted && !unit.IsHidden)) continue;
    // The average, because the sum would make units in a dense crowd swing to and fro.
    float distance = unit.Push / std::max(unit.Weight, 1.f);
    float speed = approach * std::max(std::abs(distance) - tolerance, 0.f);
    if (!unit.IsHidden) speed = std::min(speed, unit.IsWalking ? walkingSpeed : standingSpeed);
    else speed *= 10;
    float depth = unit.Depth + std::copysign(speed, distance) * unit.Body->Step();
    unit.Body->SetPositionY(std::clamp(depth, std::min(nearEdge, unit.Depth), std::max(farEdge, unit.Depth)));
    float offset = (farEdge - unit.Body->PositionY()) / (farEdge - nearEdge);
    if (std::abs(BattleFactory::Offset01ToSortingOrder(offset) - unit.Body->SortingOrder) >= minOrderChange)
      BattleFactory::SetSortingOrder(*unit.Body, offset);
  }
}

void SeparateHealthBars(const std::vector<Ref<Visual>>& bodies) {
  constexpr float width = 1, spacing = 0.22f, rounding = 0.001f;
  struct Item {
    Bar* Of;
    Vector2 At;
    float Y;
  };
  static std::vector<Item> bars;
  bars.clear();
  for (const Ref<Visual>& body : bodies) {
    Ref<Bar> bar = body && body->Type == VisType::Unit ? body->GetAddon<Bar>() : nullptr;
    if (bar) bar->SetTargetRise(0);
    if (bar && bar->IsVisible()) bars.push_back({bar.Get(), bar->RestingPosition(), bar->Owner()->Position().y});
  }
  // In the current order, so that two bars at the same height don't change places again and again.
  std::ranges::sort(bars, {}, &Item::Y);
  for (size_t i = 0; i < bars.size(); i++) {
    Item& bar = bars[i];
    bar.Y = bar.At.y;
    for (bool isFree = false; !isFree;) {
      isFree = true;
      for (size_t j = 0; j < i; j++) {
        if (std::abs(bars[j].At.x - bar.At.x) < width && std::abs(bars[j].Y - bar.Y) < spacing - rounding) {
          bar.Y = bars[j].Y + spacing;
          isFree = false;
        }
      }
    }
    bar.Y = std::min(bar.Y, bar.At.y + Bar::MaxRise);
    bar.Of->SetTargetRise(bar.Y - bar.At.y);
  }
}

}  // namespace App::Vis
