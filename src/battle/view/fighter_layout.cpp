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

// The distance between two enemies is enemySpacing times the sum of their half widths, plus enemyGap. For units on the
// same side, the factor is friendSpacing. They can be even closer together if their depths differ: if the difference is
// separateDepth or more, the distance is multiplied by minSpacingFactor.
constexpr float enemySpacing = 0.95f, enemyGap = 0.1f;
constexpr float friendSpacing = 0.75f, minSpacingFactor = 0.6f, separateDepth = 0.7f;
// In a crowd, units can overlap more if the face of the rear unit is visible above the front one.
constexpr float faceVisibleFactor = 0.3f, usualFaceHeight = 0.7f, giantFaceShare = 0.45f, faceHiddenFactor = 0.85f;
constexpr float maxRetreat = 1.9f, maxRetreatInCrowd = 2.3f, maxSummonerRetreat = 0.45f;
constexpr float maxPush = 1.8f;       // How far a fight can move away from the attacked summoner.
constexpr float extraRetreat = 0.5f;  // How much further a summoner's attackers can step back than in the open field.
// When a fight moves away from a summoner, bodies within this distance of the summoner move the whole way, and bodies
// more than twice as far away don't move.
constexpr float summonerRadius = 3;
// How far the fight extends behind the border between the two sides. Beyond that, walking units can pass standing ones.
constexpr float fightingDepth = 1.8f;
// How far behind an enemy a unit has to be to count as having passed it, for example after a jump.
constexpr float passedDistance = 0.6f;
// Attackers step back only by this fraction of the distance, so that a hit looks like a step forward.
constexpr float attackingRetreatFactor = 0.8f;
// The minimum distance between the middle of a summoner and the nearest edge of a wall. Walls that are drawn behind the
// summoner need more space, because the summoner would otherwise hide them.
constexpr float wallSpaceInFront = 0.3f, wallSpaceBehind = 0.8f;

constexpr float noBorder = 1e6f;  // Larger than any position.

// Positions are relative to the middle of the lane, in the fighter's direction: larger values are further ahead.
struct Fighter {
  Visual* Body;
  // The position in the simulation. Adjusted for summoners that step back, and for fights that move away from a
  // summoner.
  float Position;
  float HalfWidth;
  float Depth;  // The Y coordinate of the feet. Larger values are further back on the lane.
  float Top;
  // The position that fighters are sorted by. Includes a small fraction of the current offset, so that units at the
  // same position keep their order.
  float SortKey;
  bool IsWalking;
  bool IsWaiting = false;  // Walks in the simulation, but is held up by others.
  float Border = 0;        // The body has to stay behind this position.
  // How far it can step back. If negative, it has to step forward, because its summoner would otherwise hide it.
  float MaxRetreat = 0;
  float MinPosition = -1e6f;  // Any further back, it would overlap its summoner.
  float Target = 0;           // Where the body should be drawn.
  bool IsBehindEnemies = false;
  bool IsSummoner() const { return Body->Type == VisType::Character; }
};

using Fighters = std::vector<Fighter>;

void CollectFighters(Fighters& line, const std::vector<Ref<Visual>>& bodies, CombatSide side) {
  constexpr float sortedOffsetShare = 0.02f;  // Units at about the same position keep their current order.
  line.clear();
  float direction = Battle::Forward(side);
  for (const Ref<Visual>& body : bodies) {
    if (!body || body->Side != side || body->Type == VisType::Projectile) continue;
    // A defeated summoner keeps its place. Otherwise, the attackers would step behind it, to the edge of the screen.
    if (body->IsDead() && body->Type != VisType::Character) continue;
    float halfWidth = body->BoxDef.x * std::abs(body->Owner()->LocalScale().x) / 2;
    float position = body->Position * direction;
    line.push_back({.Body = body.Get(),
                    .Position = position,
                    .HalfWidth = halfWidth,
                    .Depth = body->PositionY(),
                    .Top = body->PositionY() + body->BoxDef.y * body->Owner()->LocalScale().y,
                    .SortKey = position + sortedOffsetShare * body->LaneOffset() * direction,
                    .IsWalking = body->AnimatorTrigger == Defs::Triggers::Move});
  }
}

// Returns true if the fighter has passed the enemy. Each side measures positions in its own direction, so the sum of
// two positions is how far the fighters have moved past each other.
bool IsPast(const Fighter& fighter, const Fighter& enemy) { return fighter.Position + enemy.Position > passedDistance; }

// Returns true if the unit has passed most of the enemy units and therefore fights behind their line. Also returns true
// if it has passed the enemy's summoner, for example because it digs its way out of the field.
bool IsPastEnemies(const Fighter& fighter, const Fighters& enemies) {
  if (std::ranges::any_of(enemies, [&](const Fighter& enemy) { return enemy.IsSummoner() && IsPast(fighter, enemy); }))
    return true;
  auto isUnit = [](const Fighter& enemy) { return !enemy.IsSummoner(); };
  auto isBehind = [&](const Fighter& enemy) { return isUnit(enemy) && IsPast(fighter, enemy); };
  return 2 * std::ranges::count_if(enemies, isBehind) > std::ranges::count_if(enemies, isUnit);
}

// Returns how much room the fighter needs in front of it. The distance between two enemies is the sum of their half
// spacings.
float GetHalfSpacing(const Fighter& fighter) { return enemySpacing * fighter.HalfWidth + enemyGap / 2; }

// Returns how much room is missing between the two enemies, or a negative value if they have enough. Each side measures
// positions in its own direction, so the sum of both positions is the negative distance.
float GetOverlap(const Fighter& fighter, const Fighter& enemy) {
  return GetHalfSpacing(fighter) + GetHalfSpacing(enemy) + fighter.Position + enemy.Position;
}

// Returns true if the body hasn't appeared yet.
bool IsHidden(const Fighter& fighter) {
  const auto& sprites = fighter.Body->CommonReset.Sprites;
  return !sprites.empty() && sprites[0].Renderer && sprites[0].Renderer->Color.a == 0;
}

// Sets how far each fighter can step back, and moves the summoner back from its attackers. The summoner's defenders
// have to stay in front of it, where they are visible. Units that are only walking past keep their position, and so do
// walls.
void SetRetreatLimits(Fighters& line, const Fighters& enemies) {
  auto summoner = std::ranges::find_if(line, &Fighter::IsSummoner);
  if (summoner != line.end()) {
    float overlap = 0;
    for (const Fighter& enemy : enemies) {
      if (!IsPast(enemy, *summoner)) overlap = std::max(overlap, GetOverlap(*summoner, enemy));
    }
    summoner->Position -= std::min(overlap / 2, maxSummonerRetreat);
  }
  for (Fighter& fighter : line) {
    if (fighter.IsSummoner()) continue;
    fighter.MaxRetreat = maxRetreatInCrowd;
    // How far the body is currently drawn in front of its position in the simulation.
    float offset = fighter.Body->LaneOffset() * Battle::Forward(fighter.Body->Side);
    if (summoner != line.end()) {
      bool isBehind = fighter.Body->SortingOrder < summoner->Body->SortingOrder;
      fighter.MinPosition = summoner->Position + friendSpacing * (summoner->HalfWidth + fighter.HalfWidth);
      if (fighter.Body->IsRooted)
        fighter.MinPosition = summoner->Position + fighter.HalfWidth + (isBehind ? wallSpaceBehind : wallSpaceInFront);
      // Don't push walking units forwards, because they may just be walking past the summoner.
      if (fighter.IsWalking)
        fighter.MinPosition = std::min(fighter.MinPosition, fighter.Position + std::max(0.f, offset));
      fighter.MaxRetreat = std::min(fighter.Position - fighter.MinPosition, maxRetreatInCrowd);
    }
    // PlaceWall starts from Position - MaxRetreat. For a visible wall, -offset makes this the place where it is already
    // drawn. For a new wall, it is the position in the simulation, or further ahead if MaxRetreat is negative.
    if (fighter.Body->IsRooted) fighter.MaxRetreat = IsHidden(fighter) ? std::min(fighter.MaxRetreat, 0.f) : -offset;
  }
}

// Finds the nearest free position for a new wall or, if there is none, the position with the most room. Walls have to
// stay close together, because attackers can only step back by a limited distance and would otherwise end up behind the
// foremost wall.
void PlaceWall(Fighter& fighter, std::span<const Fighter> line) {
  constexpr float sufficientRoom = friendSpacing * minSpacingFactor, step = 0.1f;
  constexpr int attempts = 20;
  // Position is where the wall is in the simulation, and Target where it is drawn. A new wall's MaxRetreat is negative
  // if the wall has to be drawn further ahead so that its summoner doesn't hide it. Otherwise it is 0.
  float wantedPosition = fighter.Position - fighter.MaxRetreat;
  fighter.Target = wantedPosition;
  // A visible wall doesn't move: SetRetreatLimits has chosen MaxRetreat so that the target is its current position.
  bool isVisibleAlready = !IsHidden(fighter);
  if (isVisibleAlready) return;
  // Returns how much room this wall would have if it were drawn at `position`: the distance to the nearest other wall,
  // divided by half the sum of both widths. At 1 the walls touch, and below 1 they overlap.
  auto getRoomAt = [&](float position) {
    float room = sufficientRoom;
    for (const Fighter& other : line) {
      // Of two new walls, only the one with the higher ID makes room for the other.
      if (!other.Body->IsRooted || &other == &fighter || (IsHidden(other) && other.Body->Id > fighter.Body->Id))
        continue;
      float otherDrawnPosition = other.Position + other.Body->LaneOffset() * Battle::Forward(other.Body->Side);
      room = std::min(room, std::abs(otherDrawnPosition - position) / (other.HalfWidth + fighter.HalfWidth));
    }
    return room;
  };
  float mostRoom = getRoomAt(wantedPosition);
  for (int i = 1; i <= attempts && mostRoom < sufficientRoom; i++) {
    float distance = step * float((i + 1) / 2);
    bool isAhead = i % 2 == 1;  // Alternates between positions ahead and behind.
    float position = std::max(wantedPosition + (isAhead ? distance : -distance), fighter.MinPosition);
    float room = getRoomAt(position);
    if (room <= mostRoom) continue;
    mostRoom = room;
    fighter.Target = position;
  }
}

// Returns a factor for the usual distance between two units on the same side. `crowd` ranges from 0 (a few units) to 1
// (a dense crowd).
float GetSpacingFactor(const Fighter& fighter, const Fighter& other, float crowd) {
  float depthDifference = fighter.Depth - other.Depth;
  const Fighter& fighterBehind = depthDifference > 0 ? fighter : other;
  const Fighter& fighterInFront = depthDifference > 0 ? other : fighter;
  float faceHeight = std::max(usualFaceHeight, giantFaceShare * (fighterBehind.Top - fighterBehind.Depth));
  float factorForDepth = 1 - (1 - minSpacingFactor) * std::min(std::abs(depthDifference) / separateDepth, 1.f);
  float visibleFaceShare = std::clamp((fighterBehind.Top - fighterInFront.Top) / faceHeight, 0.f, 1.f);
  float factorForFace = Lerp(faceHiddenFactor, faceVisibleFactor, visibleFaceShare);
  return Lerp(factorForDepth, factorForFace, crowd);
}

// Finds room for a unit behind the units ahead of it or, in a crowd, in a gap between them.
void PlaceFighter(Fighter& fighter, std::span<const Fighter> fightersAhead, float crowd) {
  fighter.Target = std::min(fighter.Position, fighter.Border - GetHalfSpacing(fighter));
  auto canPass = [&](const Fighter& other) {
    bool isOnlyOneWalking = fighter.IsWalking != other.IsWalking;
    bool isAnyWaiting = fighter.IsWaiting || other.IsWaiting;
    bool isBehindFight = fighter.Border - other.Target > fightingDepth;
    return isOnlyOneWalking && !isAnyWaiting && isBehindFight;
  };
  bool canFillGaps = crowd > 0 && !fighter.Body->IsGiant();  // Giants stay at the back, where they are still visible.
  auto isInTheWay = [&](float distance, float spacing) {
    bool isFarEnoughAhead = canFillGaps && distance <= -spacing;  // The fighter is in a gap in front of the other one.
    return distance < spacing && !isFarEnoughAhead;
  };
  constexpr float rounding = 0.001f;
  size_t freeCount = 0;  // How many consecutive fighters leave enough room.
  // In a crowd, a new target can be too close to a fighter that was checked before, so the loop wraps around until all
  // of them leave enough room.
  for (size_t i = 0; freeCount < fightersAhead.size(); i = (i + 1) % fightersAhead.size()) {
    const Fighter& other = fightersAhead[i];
    float distance = other.Target - fighter.Target, maxSpacing = friendSpacing * (fighter.HalfWidth + other.HalfWidth);
    freeCount++;
    if (!isInTheWay(distance, maxSpacing) || other.IsSummoner()) continue;
    float spacing = maxSpacing * GetSpacingFactor(fighter, other, crowd);
    if (!isInTheWay(distance, spacing) || canPass(other)) continue;
    fighter.Target = other.Target - spacing - rounding;
    if (canFillGaps) freeCount = 1;  // The other fighter leaves enough room now. Check all others again.
  }
}

// Finds a position for every fighter. Returns the largest distance that any unit has to step back.
float PlaceFighters(std::span<Fighter> line, float crowd) {
  constexpr float minWaitingDistance = 0.3f;
  float largestRetreat = 0;
  for (size_t i = 0; i < line.size(); i++) {
    Fighter& fighter = line[i];
    fighter.IsWaiting = false;
    if (fighter.Body->IsRooted) {
      PlaceWall(fighter, line);
      continue;
    }
    PlaceFighter(fighter, fighter.IsSummoner() ? std::span<Fighter>() : line.first(i), crowd);
    if (fighter.IsSummoner()) continue;
    bool isHeldUp = fighter.Position - fighter.Target > minWaitingDistance;
    bool isNearFight = fighter.Border - fighter.Target < 2 * fightingDepth;
    fighter.IsWaiting = fighter.IsWalking && isHeldUp && isNearFight;
    // Waiting units can't pass others, so this one may need another position.
    if (fighter.IsWaiting) PlaceFighter(fighter, line.first(i), crowd);
    largestRetreat = std::max(largestRetreat, fighter.Position - fighter.Target);
  }
  return largestRetreat;
}

void ArrangeLine(std::span<Fighter> line) {
  if (line.empty()) return;
  float largestRetreat = PlaceFighters(line, /*crowd*/ 0);
  // 0 if the usual distances are possible, and 1 if the queue is at least twice as long as allowed.
  float crowd = std::clamp(largestRetreat / maxRetreat - 1, 0.f, 1.f);
  if (crowd > 0) largestRetreat = PlaceFighters(line, crowd);

  // If the queue is too long, compress it behind the front fighter.
  float lineLimit = Lerp(maxRetreat, maxRetreatInCrowd, crowd);
  float frontRetreat = std::min(line.front().Position - line.front().Target, lineLimit);
  for (Fighter& fighter : line) {
    if (fighter.Body->IsRooted) continue;  // PlaceWall has already found the position of each wall.
    float retreat = fighter.Position - fighter.Target;
    float fighterLimit = std::max(std::min(lineLimit, fighter.MaxRetreat), frontRetreat);
    if (retreat > frontRetreat && largestRetreat > fighterLimit) {
      float queueLength = largestRetreat - frontRetreat, availableLength = fighterLimit - frontRetreat;
      retreat = frontRetreat + (retreat - frontRetreat) * availableLength / queueLength;
    }
    fighter.Target = fighter.Position - std::min(retreat, fighter.MaxRetreat);
  }
}

// Returns where the two lines meet, in the coordinates of the first one. Each front fighter steps back by half of the
// overlap, if possible.
float FindBorder(const Fighter& front, const Fighter& enemy) {
  float overlap = GetOverlap(front, enemy);
  if (overlap <= 0) return noBorder;
  float minRetreat = overlap - enemy.MaxRetreat;  // The overlap that remains if the enemy steps back as far as it can.
  float retreat = std::clamp(overlap / 2, minRetreat, std::max(front.MaxRetreat, minRetreat));
  return front.Position + GetHalfSpacing(front) - retreat;
}

// If a summoner's defenders don't have enough room in front of it, moves all units fighting there away from the
// summoner.
void PushAwayFromSummoner(std::span<Fighter> line, std::span<Fighter> enemies) {
  auto summoner = std::ranges::find_if(line, &Fighter::IsSummoner);
  if (summoner == line.end() || line.size() < 2 || enemies.empty()) return;
  auto isNear = [&](const Fighter& fighter) { return fighter.Position - summoner->Position < summonerRadius; };
  // Enemies measure positions in the opposite direction.
  bool areEnemiesFar = -enemies.front().Position - summoner->Position > summonerRadius;
  std::span<Fighter> defenders = line.first(line.size() - 1);  // The summoner is the last one in the line.
  if (areEnemiesFar || std::ranges::none_of(defenders, isNear)) return;
  float overlap = std::max(GetOverlap(line.front(), enemies.front()), 0.f);
  for (Fighter& fighter : line) fighter.Border = line.front().Position + GetHalfSpacing(line.front()) - overlap / 2;
  PlaceFighters(line, /*crowd*/ 0);  // Measures how much room the defenders need. The final positions are set later.
  float push = 0;
  for (const Fighter& fighter : line) {
    if (fighter.IsSummoner() || fighter.IsWalking || !isNear(fighter)) continue;
    // PlaceWall has already moved walls away from the summoner, so their targets don't show how much room is missing.
    float position = fighter.Body->IsRooted ? fighter.Position : fighter.Target;
    float rearmostPosition = fighter.Position - fighter.MaxRetreat;
    push = std::max(push, rearmostPosition - position);  // How far beyond its limit it would have to step back.
  }
  push = std::min(push, maxPush);
  auto pushFighter = [&](Fighter& fighter, float distanceToSummoner, float direction) {
    if (fighter.IsSummoner() || fighter.Body->IsRooted || fighter.IsWalking) return;
    // Fighters within the radius of the summoner move the whole way, and those beyond twice the radius don't move.
    float movement = push * std::clamp(2 - distanceToSummoner / summonerRadius, 0.f, 1.f) * direction;
    fighter.Position += movement;
    // The limit is relative to the position, so it changes, too. Attackers get a little extra room.
    fighter.MaxRetreat += std::max(movement, std::min(movement + extraRetreat, 0.f));
  };
  for (Fighter& fighter : line) pushFighter(fighter, fighter.Position - summoner->Position, 1);
  for (Fighter& fighter : enemies) pushFighter(fighter, -fighter.Position - summoner->Position, -1);
}

// Arranges the fighters that have passed the enemies. Each has to stay behind the next enemy in front of it.
void ArrangeBehindEnemies(std::span<Fighter> fighters, std::span<const Fighter> enemies) {
  for (Fighter& fighter : fighters) {
    fighter.Border = noBorder;
    for (const Fighter& enemy : enemies) {
      // Enemies measure positions in the opposite direction.
      if (!IsPast(fighter, enemy)) fighter.Border = std::min(fighter.Border, -enemy.Target - GetHalfSpacing(enemy));
    }
  }
  ArrangeLine(fighters);
}

void MoveBodies(const Fighters& fighters) {
  for (const Fighter& fighter : fighters) {
    if (fighter.Body->IsDead()) continue;
    float direction = Battle::Forward(fighter.Body->Side);
    float offset = fighter.Target - fighter.Body->Position * direction;
    // Attackers don't step back all the way, so that each attack looks like a step forward.
    if (offset < 0 && fighter.Body->AnimatorWrapper.State() == Defs::Triggers::Attack) offset *= attackingRetreatFactor;
    fighter.Body->SetTargetOffset(offset * direction);
  }
}

}  // namespace

void ArrangeFighters(const std::vector<Ref<Visual>>& bodies) {
  static Fighters sides[2];  // Static, to reuse their memory every frame.
  CollectFighters(sides[0], bodies, CombatSide::Player);
  CollectFighters(sides[1], bodies, CombatSide::Enemy);
  std::span<Fighter> lines[2];
  auto getFrontPosition = [](const Fighters& line) {
    return line.empty() ? 0 : std::ranges::max(line, {}, &Fighter::Position).Position;
  };
  // Each side measures positions in its own direction, so the sum is how far the front fighters have moved past each
  // other.
  bool areMixed = getFrontPosition(sides[0]) + getFrontPosition(sides[1]) > passedDistance;
  for (int i : {0, 1}) {
    for (Fighter& fighter : sides[i]) fighter.IsBehindEnemies = areMixed && IsPastEnemies(fighter, sides[1 - i]);
  }
  for (int i : {0, 1}) {
    std::ranges::sort(sides[i], {}, [](const Fighter& fighter) {  // Summoners stand behind their units.
      return std::tuple(fighter.IsBehindEnemies, fighter.IsSummoner(), -fighter.SortKey, fighter.Body->Id);
    });
    // The line consists of all fighters that aren't behind the enemies.
    lines[i] = {sides[i].begin(), std::ranges::find(sides[i], true, &Fighter::IsBehindEnemies)};
  }

  SetRetreatLimits(sides[0], sides[1]);
  SetRetreatLimits(sides[1], sides[0]);
  for (int i : {0, 1}) PushAwayFromSummoner(lines[i], lines[1 - i]);

  bool hasBothSides = !lines[0].empty() && !lines[1].empty();
  float border = hasBothSides ? FindBorder(lines[0].front(), lines[1].front()) : noBorder;
  // The positions of the right side are mirrored.
  for (Fighter& fighter : lines[0]) fighter.Border = border;
  for (Fighter& fighter : lines[1]) fighter.Border = border < noBorder ? -border : noBorder;
  for (auto line : lines) ArrangeLine(line);
  for (int i : {0, 1}) {
    ArrangeBehindEnemies(std::span(sides[i]).subspan(lines[i].size()), lines[1 - i]);
    MoveBodies(sides[i]);
  }
}

}  // namespace App::Vis
