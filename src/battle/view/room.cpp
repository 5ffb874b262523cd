#include "battle/view/room.h"

#include <algorithm>
#include <cmath>
#include <span>
#include <tuple>

#include "figure/defs.h"
#include "figure/visual.h"

namespace App::Vis {

using Battle::CombatSide;

namespace {

// Foes stand so many halves of their widths apart, and a gap; friends less, least if one stands deeper in the picture.
constexpr float foesApart = 1.05f, foesGap = 0.2f;
constexpr float friendsApart = 0.95f, closest = 0.6f, fullDepth = 0.7f;
constexpr float farthest = 2.2f, summonersFarthest = 0.45f;
constexpr float passed = 0.6f;    // Whoever is so far behind a foe has jumped there.
constexpr float striking = 0.8f;  // Of the way, so that a blow is a step forward.

// All places are seen from the side's own end of the lane: ahead is plus.
struct Fighter {
  Visual* Body;
  float At;     // In the battle.
  float Half;   // Of its width.
  float Order;  // Who stands behind already stays there, though both are on one spot.
  float To = 0;
  bool HasJumped = false;
  bool IsSummoner() const { return Body->Type == VisType::Character; }
};

using Fighters = std::vector<Fighter>;

void Collect(Fighters& line, const std::vector<Ref<Visual>>& bodies, CombatSide side) {
  line.clear();
  float ahead = Battle::Forward(side);
  for (const Ref<Visual>& body : bodies) {
    if (!body || body->Side != side || body->Type == VisType::Projectile || body->HasFallen()) continue;
    float half = body->BoxDef.x * std::abs(body->Owner()->LocalScale().x) / 2, at = body->Position * ahead;
    line.push_back({.Body = body.Get(), .At = at, .Half = half, .Order = at + 0.5f * body->Aside() * ahead});
  }
}

// Past most of the other side: it fights behind their line.
bool IsPastThem(const Fighter& one, const Fighters& foes) {
  auto isUnit = [](const Fighter& foe) { return !foe.IsSummoner(); };
  auto isBehind = [&](const Fighter& foe) { return isUnit(foe) && one.At + foe.At > passed; };
  return 2 * std::ranges::count_if(foes, isBehind) > std::ranges::count_if(foes, isUnit);
}

float Farthest(const Fighter& one) { return one.IsSummoner() ? summonersFarthest : farthest; }
float Reach(const Fighter& one) { return foesApart * one.Half + foesGap / 2; }

// Nobody comes beyond the border, and everybody has room behind who is before them.
void Queue(std::span<Fighter> line, float border) {
  if (line.empty()) return;
  float most = 0;  // How far somebody would have to go.
  for (size_t i = 0; i < line.size(); i++) {
    Fighter& one = line[i];
    one.To = std::min(one.At, border - Reach(one));
    if (one.IsSummoner()) continue;
    for (const Fighter& before : line.first(i)) {
      if (before.IsSummoner()) continue;
      float depth = std::abs(before.Body->PositionY() - one.Body->PositionY());
      float share = 1 - (1 - closest) * std::min(depth / fullDepth, 1.f);
      one.To = std::min(one.To, before.To - share * friendsApart * (before.Half + one.Half));
    }
    most = std::max(most, one.At - one.To);
  }
  // A long queue moves closer together.
  float yields = std::min(line.front().At - line.front().To, farthest);
  float squeeze = most > farthest ? (farthest - yields) / (most - yields) : 1;
  for (Fighter& one : line) {
    float back = one.At - one.To;
    if (back > yields) back = yields + (back - yields) * squeeze;
    one.To = one.At - std::min(back, Farthest(one));
  }
}

// Where the two lines meet, seen from the first one: each front yields half, a summoner less.
float Border(const Fighter& front, const Fighter& foe) {
  float lack = Reach(front) + Reach(foe) + front.At + foe.At;
  if (lack <= 0) return 1e6f;
  float least = lack - Farthest(foe);
  return front.At + Reach(front) - std::clamp(lack / 2, least, std::max(Farthest(front), least));
}

}  // namespace

void MakeRoom(const std::vector<Ref<Visual>>& bodies) {
  static Fighters sides[2];  // They keep their memory.
  Collect(sides[0], bodies, CombatSide::Player);
  Collect(sides[1], bodies, CombatSide::Enemy);
  std::span<Fighter> lines[2];
  auto foremost = [](const Fighters& line) { return line.empty() ? 0 : std::ranges::max(line, {}, &Fighter::At).At; };
  bool mix = foremost(sides[0]) + foremost(sides[1]) > passed;
  for (int i : {0, 1}) {
    for (Fighter& one : sides[i]) one.HasJumped = mix && IsPastThem(one, sides[1 - i]);
  }
  for (int i : {0, 1}) {
    std::ranges::sort(sides[i], {},
                      [](const Fighter& one) { return std::tuple(one.HasJumped, -one.Order, one.Body->Id); });
    lines[i] = {sides[i].begin(), std::ranges::find(sides[i], true, &Fighter::HasJumped)};
  }

  constexpr float none = 1e6f;
  bool meet = !lines[0].empty() && !lines[1].empty();
  float border = meet ? Border(lines[0].front(), lines[1].front()) : none;
  Queue(lines[0], border);
  Queue(lines[1], border < none ? -border : none);
  for (int i : {0, 1}) {
    for (Fighter& one : sides[i]) {
      if (one.HasJumped) {  // Who is next before it?
        float next = none;
        for (const Fighter& foe : lines[1 - i]) {
          if (one.At + foe.At <= passed) next = std::min(next, -foe.To - Reach(foe));
        }
        Queue({&one, 1}, next);
      }
      bool strikes = one.Body->AnimatorWrapper.State() == Defs::Triggers::Attack;
      one.Body->StandAside((one.To - one.At) * (strikes ? striking : 1) * Battle::Forward(one.Body->Side));
    }
  }
}

}  // namespace App::Vis
