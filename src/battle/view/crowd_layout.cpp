#include "battle/view/crowd_layout.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "battle/view/battle_factory.h"
#include "figure/bar.h"
#include "figure/defs.h"
#include "figure/visual.h"

namespace App::Vis {

namespace {

// The fraction of a unit's height that should stay visible when another unit is in front of it.
constexpr float visibleHeightShare = 0.6f;
constexpr float minDepthDifference = 0.25f, maxDepthDifference = 1;  // Between two overlapping units.
// How fast units move in depth, in world units per second. Standing units drift so slowly that it isn't noticeable.
constexpr float walkingSpeed = 0.9f, standingSpeed = 0.15f;
constexpr float approachRate = 3;   // Speed per unit of remaining distance, so that units slow down at the end.
constexpr float tolerance = 0.12f;  // Units don't move if the remaining distance is smaller than this.
// Smaller changes to the sorting order are ignored, because they cost time but aren't visible. Corresponds to 0.04
// world units.
constexpr int minOrderChange = 400;

struct Unit {
  Visual* Body;
  float X, Depth;  // On the screen. A larger depth is further back.
  float HalfWidth, Height;
  bool IsWalking, IsHidden;
  // The weighted sum of the distances by which neighbours push the unit away, and the sum of the weights.
  float Push = 0, Weight = 0;
};

void CollectUnits(const std::vector<Ref<Visual>>& bodies, std::vector<Unit>& units) {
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
  float width = unit.HalfWidth + other.HalfWidth, distance = std::abs(unit.X - other.X);
  if (distance >= width) return;
  // The taller unit belongs behind the other one, unless it is already much nearer to the viewer.
  bool isBehind = unit.Depth + unit.Height > other.Depth + other.Height;
  Unit& unitBehind = isBehind ? unit : other;
  Unit& unitInFront = isBehind ? other : unit;
  float requiredDifference = std::clamp(unitInFront.Height - (1 - visibleHeightShare) * unitBehind.Height,
                                        minDepthDifference, maxDepthDifference);
  float missingDistance = requiredDifference - (unitBehind.Depth - unitInFront.Depth);
  if (missingDistance <= 0) return;
  float weight = std::min(2 * (1 - distance / width), 1.f);  // 1 if the units overlap by half their width or more.
  auto pushUnit = [&](Unit& unitToPush, const Unit& neighbour, float direction) {
    // Visible units don't make room for units that haven't appeared yet, and standing units don't make room for walking
    // ones.
    if ((neighbour.IsHidden && !unitToPush.IsHidden) || (neighbour.IsWalking && !unitToPush.IsWalking)) return;
    unitToPush.Push += direction * weight * missingDistance;
    unitToPush.Weight += weight;
  };
  pushUnit(unitBehind, unitInFront, 1);
  pushUnit(unitInFront, unitBehind, -1);
}

}  // namespace

void SpreadInDepth(const std::vector<Ref<Visual>>& bodies, float nearEdge, float farEdge) {
  static std::vector<Unit> units;  // Static, to reuse its memory every frame.
  CollectUnits(bodies, units);
  for (size_t i = 0; i < units.size(); i++) {
    for (size_t j = 0; j < i; j++) PushApart(units[i], units[j]);
  }
  for (const Unit& unit : units) {
    Visual& body = *unit.Body;
    if (unit.Push == 0 || body.IsFrozen() || (body.IsRooted && !unit.IsHidden)) continue;
    // Use the average push: with the sum, units in a dense crowd would oscillate.
    float push = unit.Push / std::max(unit.Weight, 1.f);
    float distance = std::max(std::abs(push) - tolerance, 0.f);
    float speed = std::min(approachRate * distance, unit.IsWalking ? walkingSpeed : standingSpeed);
    // A new unit moves the whole distance immediately, because it is still hidden.
    float depth = unit.Depth + std::copysign(unit.IsHidden ? distance : speed * body.Step(), push);
    // Units can start outside the edges, but don't move any further out.
    body.SetPositionY(std::clamp(depth, std::min(nearEdge, unit.Depth), std::max(farEdge, unit.Depth)));
    float offset = (farEdge - body.PositionY()) / (farEdge - nearEdge);
    if (std::abs(BattleFactory::Offset01ToSortingOrder(offset) - body.SortingOrder) >= minOrderChange)
      BattleFactory::SetSortingOrder(body, offset);
  }
}

void SeparateHealthBars(const std::vector<Ref<Visual>>& bodies) {
  constexpr float width = 1, spacing = 0.22f, rounding = 0.001f;
  struct BarPosition {
    Ref<Bar> HealthBar;
    Vector2 Resting;
    float Y;
  };
  static std::vector<BarPosition> bars;
  bars.clear();
  for (const Ref<Visual>& body : bodies) {
    Ref<Bar> bar = body && body->Type == VisType::Unit ? body->GetAddon<Bar>() : nullptr;
    if (!bar) continue;
    bar->SetTargetRise(0);
    if (bar->IsVisible()) bars.push_back({bar, bar->RestingPosition(), bar->Owner()->Position().y});
  }
  // Starts with the lowest bar. Sorts by the current positions, because two bars with the same resting position would
  // otherwise keep swapping places.
  std::ranges::sort(bars, {}, &BarPosition::Y);
  for (size_t i = 0; i < bars.size(); i++) {
    BarPosition& bar = bars[i];
    bar.Y = bar.Resting.y;
    auto overlaps = [&](const BarPosition& other) {
      return std::abs(other.Resting.x - bar.Resting.x) < width && std::abs(other.Y - bar.Y) < spacing - rounding;
    };
    auto lowerBars = std::span(bars).first(i);
    auto overlappingBar = std::ranges::find_if(lowerBars, overlaps);
    while (overlappingBar != lowerBars.end()) {
      bar.Y = overlappingBar->Y + spacing;
      overlappingBar = std::ranges::find_if(lowerBars, overlaps);
    }
    bar.Y = std::min(bar.Y, bar.Resting.y + Bar::MaxRise);
    bar.HealthBar->SetTargetRise(bar.Y - bar.Resting.y);
  }
}

}  // namespace App::Vis
