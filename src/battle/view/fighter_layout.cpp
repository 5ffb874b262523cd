#include "battle/view/fighter_layout.h"

#include <algorithm>
#include <cmath>
#include <span>
#include <tuple>

#include "figure/defs.h"
#include "figure/visual.h"

namespace App::Vis {

using Battle::CombatSide;

namespace {

// The distance between two enemies is enemySpacing times the sum of half their widths, plus enemyGap. Units of the same
// side are closer together, and closest if one is further back on the lane.
constexpr float enemySpacing = 0.95f, enemyGap = 0.1f;
constexpr float friendSpacing = 0.75f, minSpacingFactor = 0.6f, fullDepth = 0.7f;
// In a crowd, units can overlap more if the face of the one further back is visible above the other.
constexpr float faceVisibleFactor = 0.3f, face = 0.7f, giantFaceFactor = 0.45f, faceHiddenFactor = 0.85f;
constexpr float maxRetreat = 1.9f, maxRetreatInCrowd = 2.3f, maxSummonerRetreat = 0.45f;
constexpr float maxPush = 1.8f;       // How far a fight can move away from the summoner who is attacked.
constexpr float extraRetreat = 0.5f;  // How much further the attackers can step back there than in the open field.
// Bodies within this distance of the summoner are moved completely, and those beyond twice the distance not at all.
constexpr float summonerRadius = 3;
// Behind the border between the two sides. Further back, walking units can pass standing ones.
constexpr float fightingDepth = 1.8f;
constexpr float passed = 0.6f;  // A unit that is this far behind an enemy must have jumped there.
// Attackers only step back this part of the way, so that a hit looks like a step forward.
constexpr float attackingFactor = 0.8f;
// The minimum distance between the middle of a summoner and a wall. It is larger if the wall is drawn behind the
// summoner, who would hide it.
constexpr float rootedBefore = 0.3f, rootedBehind = 0.8f;

// Positions are relative to the fighter's own end of the lane: larger values are further ahead.
struct Fighter {
  Visual* Body;
  // The position in the simulation. Adjusted for summoners that step back, and for fights that move away from a
  // summoner.
  float At;
  float HalfWidth;
  float Depth;  // The Y coordinate of the feet. Larger values are further back on the lane.
  float Top;
  // For sorting. Includes a little of the current offset, so that units at the same position keep their order.
  float Order;
  bool IsWalking;
  bool IsWaiting = false;  // Walks in the simulation, but is held up by others.
  float Border = 0;        // The body has to stay behind this position.
  // How far it can step back. If negative, it has to step forward, out from behind its summoner.
  float MaxRetreat = 0;
  float MinPosition = -1e6f;  // Further back it would overlap with its summoner.
  float To = 0;
  bool IsBehindEnemies = false;
  bool IsSummoner() const { return Body->Type == VisType::Character; }
};

using Fighters = std::vector<Fighter>;

void Collect(Fighters& line, const std::vector<Ref<Visual>>& bodies, CombatSide side) {
  line.clear();
  float ahead = Battle::Forward(side);
  for (const Ref<Visual>& body : bodies) {
    if (!body || body->Side != side || body->Type == VisType::Projectile || body->IsDead()) continue;
    float half = body->BoxDef.x * std::abs(body->Owner()->LocalScale().x) / 2, at = body->Position * ahead;
    line.push_back({.Body = body.Get(),
                    .At = at,
                    .HalfWidth = half,
                    .Depth = body->PositionY(),
                    .Top = body->PositionY() + body->BoxDef.y * body->Owner()->LocalScale().y,
                    .Order = at + 0.02f * body->LaneOffset() * ahead,
                    .IsWalking = body->AnimatorTrigger == Defs::Triggers::Move});
  }
}

bool IsPast(const Fighter& one, const Fighter& foe) { return one.At + foe.At > passed; }

// Returns true if the unit has passed most of the enemy units, so that it fights behind their line. Also returns true
// if it has passed the enemy's summoner, for example because it digs its way out of the field.
bool IsPastEnemies(const Fighter& one, const Fighters& foes) {
  if (std::ranges::any_of(foes, [&](const Fighter& foe) { return foe.IsSummoner() && IsPast(one, foe); })) return true;
  auto isUnit = [](const Fighter& foe) { return !foe.IsSummoner(); };
  auto isBehind = [&](const Fighter& foe) { return isUnit(foe) && IsPast(one, foe); };
  return 2 * std::ranges::count_if(foes, isBehind) > std::ranges::count_if(foes, isUnit);
}

float GetHalfSpacing(const Fighter& one) { return enemySpacing * one.HalfWidth + enemyGap / 2; }
float GetOverlap(const Fighter& one, const Fighter& foe) {
  return GetHalfSpacing(one) + GetHalfSpacing(foe) + one.At + foe.At;
}

// Returns true if the body hasn't appeared yet.
bool IsHidden(const Fighter& one) {
  const auto& pictures = one.Body->CommonReset.Sprites;
  return !pictures.empty() && pictures[0].Renderer && pictures[0].Renderer->Color.a == 0;
}

// Summoners step back from their attackers, and their defenders are placed in front of them, where they are visible.
// Units that only walk past keep their position, and so do walls.
void FindLimits(Fighters& line, const Fighters& foes) {
  auto summoner = std::ranges::find_if(line, &Fighter::IsSummoner);
  if (summoner != line.end()) {
    float lack = 0;
    for (const Fighter& foe : foes) {
      if (!IsPast(foe, *summoner)) lack = std::max(lack, GetOverlap(*summoner, foe));
    }
    summoner->At -= std::min(lack / 2, maxSummonerRetreat);
  }
  for (Fighter& one : line) {
    if (one.IsSummoner()) continue;
    one.MaxRetreat = maxRetreatInCrowd;
    float aside = one.Body->LaneOffset() * Battle::Forward(one.Body->Side);
    if (summoner != line.end()) {
      bool isBehind = one.Body->SortingOrder < summoner->Body->SortingOrder;
      one.MinPosition = summoner->At + friendSpacing * (summoner->HalfWidth + one.HalfWidth);
      if (one.Body->IsRooted) one.MinPosition = summoner->At + one.HalfWidth + (isBehind ? rootedBehind : rootedBefore);
      if (one.IsWalking) one.MinPosition = std::min(one.MinPosition, one.At + std::max(0.f, aside));
      one.MaxRetreat = std::min(one.At - one.MinPosition, maxRetreatInCrowd);
    }
    if (one.Body->IsRooted) one.MaxRetreat = IsHidden(one) ? std::min(one.MaxRetreat, 0.f) : -aside;
  }
}

// Finds the nearest free position for a new wall, or the one with the most room. Walls can't be far apart, because
// attackers can only step back by a limited distance. Otherwise they would end up behind the foremost wall.
void PlaceRooted(Fighter& one, std::span<const Fighter> line) {
  constexpr float enough = friendSpacing * minSpacingFactor, step = 0.1f;
  constexpr int places = 20;
  float wanted = one.To = one.At - one.MaxRetreat;
  if (!IsHidden(one)) return;
  auto roomAt = [&](float place) {  // The distance to the nearest wall, relative to the sum of half their widths.
    float room = enough;
    for (const Fighter& other : line) {
      if (!other.Body->IsRooted || &other == &one || (IsHidden(other) && other.Body->Id > one.Body->Id)) continue;
      float there = other.At + other.Body->LaneOffset() * Battle::Forward(other.Body->Side);
      room = std::min(room, std::abs(there - place) / (other.HalfWidth + one.HalfWidth));
    }
    return room;
  };
  float most = roomAt(wanted);
  for (int i = 1; i <= places && most < enough; i++) {  // Alternates between ahead and back.
    float off = step * float((i + 1) / 2), place = std::max(wanted + (i % 2 ? off : -off), one.MinPosition);
    if (float room = roomAt(place); room > most) most = room, one.To = place;
  }
}

// Returns which part of the usual distance two units of the same side need. `crowd` is between 0 (a few units) and 1 (a
// dense crowd).
float SpacingFactor(const Fighter& one, const Fighter& other, float crowd) {
  float depth = one.Depth - other.Depth;
  const Fighter &behind = depth > 0 ? one : other, &before = depth > 0 ? other : one;
  float itsFace = std::max(face, giantFaceFactor * (behind.Top - behind.Depth));
  float few = 1 - (1 - minSpacingFactor) * std::min(std::abs(depth) / fullDepth, 1.f);
  float many = Lerp(faceHiddenFactor, faceVisibleFactor, std::clamp((behind.Top - before.Top) / itsFace, 0.f, 1.f));
  return Lerp(few, many, crowd);
}

// Finds room for a unit behind those in front of it and, in a crowd, also in the gaps between them.
void FindPosition(Fighter& one, std::span<const Fighter> before, float crowd) {
  one.To = std::min(one.At, one.Border - GetHalfSpacing(one));
  auto passes = [&](const Fighter& other) {
    return one.IsWalking != other.IsWalking && !one.IsWaiting && !other.IsWaiting &&
           one.Border - other.To > fightingDepth;
  };
  bool takesGaps = crowd > 0 && !one.Body->IsGiant();  // Giants stay at the back, where they are still visible.
  auto isInTheWay = [&](float lead, float room) { return lead < room && (!takesGaps || lead > -room); };
  constexpr float rounding = 0.001f;
  size_t free = 0;  // The number of successive units that leave enough room.
  for (size_t i = 0; free < before.size(); i = i + 1 < before.size() ? i + 1 : 0) {
    const Fighter& other = before[i];
    float lead = other.To - one.To, most = friendSpacing * (one.HalfWidth + other.HalfWidth);
    free++;
    if (!isInTheWay(lead, most) || other.IsSummoner()) continue;
    float room = most * SpacingFactor(one, other, crowd);
    if (!isInTheWay(lead, room) || passes(other)) continue;
    one.To = other.To - room - rounding;
    if (takesGaps) free = 1;
  }
}

// Returns the largest distance by which a unit has to step back.
float FindPositions(std::span<Fighter> line, float crowd) {
  constexpr float held = 0.3f;
  float most = 0;
  for (size_t i = 0; i < line.size(); i++) {
    Fighter& one = line[i];
    one.IsWaiting = false;
    if (one.Body->IsRooted) {
      PlaceRooted(one, line);
      continue;
    }
    FindPosition(one, one.IsSummoner() ? std::span<Fighter>() : line.first(i), crowd);
    if (one.IsSummoner()) continue;
    one.IsWaiting = one.IsWalking && one.At - one.To > held && one.Border - one.To < 2 * fightingDepth;
    if (one.IsWaiting) FindPosition(one, line.first(i), crowd);
    most = std::max(most, one.At - one.To);
  }
  return most;
}

void Queue(std::span<Fighter> line) {
  if (line.empty()) return;
  float most = FindPositions(line, 0), crowd = std::clamp(most / maxRetreat - 1, 0.f, 1.f);
  if (crowd > 0) most = FindPositions(line, crowd);
  // If the queue is too long, compress it.
  float limit = Lerp(maxRetreat, maxRetreatInCrowd, crowd), yields = std::min(line.front().At - line.front().To, limit);
  for (Fighter& one : line) {
    if (one.Body->IsRooted) continue;
    float back = one.At - one.To, itsLimit = std::max(std::min(limit, one.MaxRetreat), yields);
    if (back > yields && most > itsLimit) back = yields + (back - yields) * (itsLimit - yields) / (most - yields);
    one.To = one.At - std::min(back, one.MaxRetreat);
  }
}

// Returns where the two lines meet, in the coordinates of the first one. Each front fighter steps back by half of the
// overlap, if possible.
float Border(const Fighter& front, const Fighter& foe) {
  float lack = GetOverlap(front, foe);
  if (lack <= 0) return 1e6f;
  float least = lack - foe.MaxRetreat;
  return front.At + GetHalfSpacing(front) - std::clamp(lack / 2, least, std::max(front.MaxRetreat, least));
}

// If a summoner's defenders don't have enough room in front of it, moves everybody who fights there away from the
// summoner.
void PushAwayFromSummoner(std::span<Fighter> line, std::span<Fighter> foes) {
  auto summoner = std::ranges::find_if(line, &Fighter::IsSummoner);
  if (summoner == line.end() || line.size() < 2 || foes.empty()) return;
  auto isNear = [&](const Fighter& one) { return one.At - summoner->At < summonerRadius; };
  if (-foes.front().At - summoner->At > summonerRadius || std::ranges::none_of(line.first(line.size() - 1), isNear))
    return;
  float lack = std::max(GetOverlap(line.front(), foes.front()), 0.f);
  for (Fighter& one : line) one.Border = line.front().At + GetHalfSpacing(line.front()) - lack / 2;
  FindPositions(line, 0);
  float gain = 0;
  for (const Fighter& one : line) {
    if (one.IsSummoner() || one.IsWalking || !isNear(one)) continue;
    float to = one.Body->IsRooted ? one.At : one.To;
    gain = std::max(gain, one.At - one.MaxRetreat - to);
  }
  gain = std::min(gain, maxPush);
  auto move = [&](Fighter& one, float off, float ahead) {
    if (one.IsSummoner() || one.Body->IsRooted || one.IsWalking) return;
    float by = gain * std::clamp(2 - off / summonerRadius, 0.f, 1.f) * ahead;
    one.At += by;
    one.MaxRetreat += std::max(by, std::min(by + extraRetreat, 0.f));
  };
  for (Fighter& one : line) move(one, one.At - summoner->At, 1);
  for (Fighter& one : foes) move(one, -one.At - summoner->At, -1);
}

}  // namespace

void ArrangeFighters(const std::vector<Ref<Visual>>& bodies) {
  static Fighters sides[2];  // Static, to reuse their memory in every frame.
  Collect(sides[0], bodies, CombatSide::Player);
  Collect(sides[1], bodies, CombatSide::Enemy);
  std::span<Fighter> lines[2];
  auto foremost = [](const Fighters& line) { return line.empty() ? 0 : std::ranges::max(line, {}, &Fighter::At).At; };
  bool mix = foremost(sides[0]) + foremost(sides[1]) > passed;
  for (int i : {0, 1}) {
    for (Fighter& one : sides[i]) one.IsBehindEnemies = mix && IsPastEnemies(one, sides[1 - i]);
  }
  for (int i : {0, 1}) {
    std::ranges::sort(sides[i], {}, [](const Fighter& one) {  // Summoners stand behind their units.
      return std::tuple(one.IsBehindEnemies, one.IsSummoner(), -one.Order, one.Body->Id);
    });
    lines[i] = {sides[i].begin(), std::ranges::find(sides[i], true, &Fighter::IsBehindEnemies)};
  }

  FindLimits(sides[0], sides[1]);
  FindLimits(sides[1], sides[0]);
  for (int i : {0, 1}) PushAwayFromSummoner(lines[i], lines[1 - i]);

  constexpr float none = 1e6f;
  bool meet = !lines[0].empty() && !lines[1].empty();
  float border = meet ? Border(lines[0].front(), lines[1].front()) : none;
  for (Fighter& one : lines[0]) one.Border = border;
  for (Fighter& one : lines[1]) one.Border = border < none ? -border : none;
  for (auto line : lines) Queue(line);
  for (int i : {0, 1}) {
    std::span<Fighter> jumped = std::span(sides[i]).subspan(lines[i].size());
    for (Fighter& one : jumped) {  // The next enemy in front of it limits its position.
      one.Border = none;
      for (const Fighter& foe : lines[1 - i]) {
        if (!IsPast(one, foe)) one.Border = std::min(one.Border, -foe.To - GetHalfSpacing(foe));
      }
    }
    Queue(jumped);
    for (const Fighter& one : sides[i]) {
      float ahead = Battle::Forward(one.Body->Side), way = one.To - one.Body->Position * ahead;
      if (way < 0 && one.Body->AnimatorWrapper.State() == Defs::Triggers::Attack) way *= attackingFactor;
      one.Body->SetTargetOffset(way * ahead);
    }
  }
}

}  // namespace App::Vis
