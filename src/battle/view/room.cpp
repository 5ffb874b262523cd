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
constexpr float foesApart = 0.95f, foesGap = 0.1f;
constexpr float friendsApart = 0.75f, closest = 0.6f, fullDepth = 0.7f;
// In a crowd whoever stands deeper looks over the heads of others, if there is room for a face above them.
constexpr float lookingOver = 0.3f, face = 0.7f, faceOfGiants = 0.45f, besideEachOther = 0.85f;
constexpr float farthest = 1.9f, farthestInCrowd = 2.3f, summonersFarthest = 0.45f;
constexpr float mostGained = 1.8f;     // So far a fight moves away from the summoner for whom it is fought.
constexpr float yieldsMore = 0.5f;     // Its attackers, than in the open field.
constexpr float aroundIt = 3;          // Who is further off stands as it did.
constexpr float fightingDepth = 1.8f;  // Behind the border. Further back one walks past those who stand.
constexpr float passed = 0.6f;         // Whoever is so far behind a foe has jumped there.
constexpr float striking = 0.8f;       // Of the way, so that a blow is a step forward.
// A wall begins so far ahead of its summoner's middle: further if it stands behind him in the picture, or he hides it.
constexpr float rootedBefore = 0.3f, rootedBehind = 0.8f;

// All places are seen from the side's own end of the lane: ahead is plus.
struct Fighter {
  Visual* Body;
  float At;     // In the battle, and with all who fight there once they have made room for a summoner's defenders.
  float Half;   // Of its width.
  float Depth;  // In the picture, from its feet up.
  float Top;
  float Order;  // Who stands behind already stays there, though both are on one spot.
  bool Walks;
  bool Waits = false;   // It would walk on if others let it.
  float Border = 0;     // It stays behind it.
  float Yields = 0;     // So far back, if it has to. Below 0 it has to come forward, out from behind its summoner.
  float Least = -1e6f;  // Further back it would stand inside him.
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
    line.push_back({.Body = body.Get(),
                    .At = at,
                    .Half = half,
                    .Depth = body->PositionY(),
                    .Top = body->PositionY() + body->BoxDef.y * body->Owner()->LocalScale().y,
                    .Order = at + 0.02f * body->Aside() * ahead,
                    .Walks = body->AnimatorTrigger == Defs::Triggers::Move});
  }
}

bool IsPast(const Fighter& one, const Fighter& foe) { return one.At + foe.At > passed; }

// Past most of the other side: it fights behind their line. Or past their summoner: it digs on, out of the field.
bool IsPastThem(const Fighter& one, const Fighters& foes) {
  if (std::ranges::any_of(foes, [&](const Fighter& foe) { return foe.IsSummoner() && IsPast(one, foe); })) return true;
  auto isUnit = [](const Fighter& foe) { return !foe.IsSummoner(); };
  auto isBehind = [&](const Fighter& foe) { return isUnit(foe) && IsPast(one, foe); };
  return 2 * std::ranges::count_if(foes, isBehind) > std::ranges::count_if(foes, isUnit);
}

float Reach(const Fighter& one) { return foesApart * one.Half + foesGap / 2; }
float Lack(const Fighter& one, const Fighter& foe) { return Reach(one) + Reach(foe) + one.At + foe.At; }

// Nobody has seen it yet.
bool IsHidden(const Fighter& one) {
  const auto& pictures = one.Body->CommonReset.Sprites;
  return !pictures.empty() && pictures[0].Renderer && pictures[0].Renderer->Color.a == 0;
}

// A summoner steps back from whoever strikes him, and who defends him stands before him, where one sees it. Whoever
// only walks past keeps its way, and walls don't slide.
void FindLimits(Fighters& line, const Fighters& foes) {
  auto summoner = std::ranges::find_if(line, &Fighter::IsSummoner);
  if (summoner != line.end()) {
    float lack = 0;
    for (const Fighter& foe : foes) {
      if (!IsPast(foe, *summoner)) lack = std::max(lack, Lack(*summoner, foe));
    }
    summoner->At -= std::min(lack / 2, summonersFarthest);
  }
  for (Fighter& one : line) {
    if (one.IsSummoner()) continue;
    one.Yields = farthestInCrowd;
    float aside = one.Body->Aside() * Battle::Forward(one.Body->Side);
    if (summoner != line.end()) {
      bool isBehind = one.Body->SortingOrder < summoner->Body->SortingOrder;
      one.Least = summoner->At + friendsApart * (summoner->Half + one.Half);
      if (one.Body->IsRooted) one.Least = summoner->At + one.Half + (isBehind ? rootedBehind : rootedBefore);
      if (one.Walks) one.Least = std::min(one.Least, one.At + std::max(0.f, aside));
      one.Yields = std::min(one.At - one.Least, farthestInCrowd);
    }
    if (one.Body->IsRooted) one.Yields = IsHidden(one) ? std::min(one.Yields, 0.f) : -aside;
  }
}

// A wall that comes where others stand takes the next free place, or else the freest. None lies far off: attackers, who
// can't step back any further, would stand behind the foremost.
void StandFirm(Fighter& one, std::span<const Fighter> line) {
  constexpr float enough = friendsApart * closest, step = 0.1f;
  constexpr int places = 20;
  float wanted = one.To = one.At - one.Yields;
  if (!IsHidden(one)) return;
  auto roomAt = [&](float place) {  // So many halves of their widths to the next one.
    float room = enough;
    for (const Fighter& other : line) {
      if (!other.Body->IsRooted || &other == &one || (IsHidden(other) && other.Body->Id > one.Body->Id)) continue;
      float there = other.At + other.Body->Aside() * Battle::Forward(other.Body->Side);
      room = std::min(room, std::abs(there - place) / (other.Half + one.Half));
    }
    return room;
  };
  float most = roomAt(wanted);
  for (int i = 1; i <= places && most < enough; i++) {  // Ahead and back by turns.
    float off = step * float((i + 1) / 2), place = std::max(wanted + (i % 2 ? off : -off), one.Least);
    if (float room = roomAt(place); room > most) most = room, one.To = place;
  }
}

// So much of the room that two friends need. A crowd is anything from a few who fight (0) to a heap (1).
float Share(const Fighter& one, const Fighter& other, float crowd) {
  float depth = one.Depth - other.Depth;
  const Fighter &behind = depth > 0 ? one : other, &before = depth > 0 ? other : one;
  float itsFace = std::max(face, faceOfGiants * (behind.Top - behind.Depth));
  float few = 1 - (1 - closest) * std::min(std::abs(depth) / fullDepth, 1.f);
  float many = Lerp(besideEachOther, lookingOver, std::clamp((behind.Top - before.Top) / itsFace, 0.f, 1.f));
  return Lerp(few, many, crowd);
}

// It has room behind who is before it, in a crowd also in the gaps between them.
void FindPlace(Fighter& one, std::span<const Fighter> before, float crowd) {
  one.To = std::min(one.At, one.Border - Reach(one));
  auto passes = [&](const Fighter& other) {
    return one.Walks != other.Walks && !one.Waits && !other.Waits && one.Border - other.To > fightingDepth;
  };
  bool takesGaps = crowd > 0 && !one.Body->IsGiant();  // Who is that large stands out at the back.
  auto isInTheWay = [&](float lead, float room) { return lead < room && (!takesGaps || lead > -room); };
  constexpr float rounding = 0.001f;
  size_t free = 0;  // So many in a row leave it room.
  for (size_t i = 0; free < before.size(); i = i + 1 < before.size() ? i + 1 : 0) {
    const Fighter& other = before[i];
    float lead = other.To - one.To, most = friendsApart * (one.Half + other.Half);
    free++;
    if (!isInTheWay(lead, most) || other.IsSummoner()) continue;
    float room = most * Share(one, other, crowd);
    if (!isInTheWay(lead, room) || passes(other)) continue;
    one.To = other.To - room - rounding;
    if (takesGaps) free = 1;
  }
}

// How far somebody would have to go.
float FindPlaces(std::span<Fighter> line, float crowd) {
  constexpr float held = 0.3f;
  float most = 0;
  for (size_t i = 0; i < line.size(); i++) {
    Fighter& one = line[i];
    one.Waits = false;
    if (one.Body->IsRooted) {
      StandFirm(one, line);
      continue;
    }
    FindPlace(one, one.IsSummoner() ? std::span<Fighter>() : line.first(i), crowd);
    if (one.IsSummoner()) continue;
    one.Waits = one.Walks && one.At - one.To > held && one.Border - one.To < 2 * fightingDepth;
    if (one.Waits) FindPlace(one, line.first(i), crowd);
    most = std::max(most, one.At - one.To);
  }
  return most;
}

void Queue(std::span<Fighter> line) {
  if (line.empty()) return;
  float most = FindPlaces(line, 0), crowd = std::clamp(most / farthest - 1, 0.f, 1.f);
  if (crowd > 0) most = FindPlaces(line, crowd);
  // A long queue moves closer together.
  float limit = Lerp(farthest, farthestInCrowd, crowd), yields = std::min(line.front().At - line.front().To, limit);
  for (Fighter& one : line) {
    if (one.Body->IsRooted) continue;
    float back = one.At - one.To, itsLimit = std::max(std::min(limit, one.Yields), yields);
    if (back > yields && most > itsLimit) back = yields + (back - yields) * (itsLimit - yields) / (most - yields);
    one.To = one.At - std::min(back, one.Yields);
  }
}

// Where the two lines meet, seen from the first one: each front yields half, if it can.
float Border(const Fighter& front, const Fighter& foe) {
  float lack = Lack(front, foe);
  if (lack <= 0) return 1e6f;
  float least = lack - foe.Yields;
  return front.At + Reach(front) - std::clamp(lack / 2, least, std::max(front.Yields, least));
}

// Where a summoner's defenders have no room before him, all who fight there move away from him together.
void GainRoom(std::span<Fighter> line, std::span<Fighter> foes) {
  auto summoner = std::ranges::find_if(line, &Fighter::IsSummoner);
  if (summoner == line.end() || line.size() < 2 || foes.empty()) return;
  auto isNear = [&](const Fighter& one) { return one.At - summoner->At < aroundIt; };
  if (-foes.front().At - summoner->At > aroundIt || std::ranges::none_of(line.first(line.size() - 1), isNear)) return;
  float lack = std::max(Lack(line.front(), foes.front()), 0.f);
  for (Fighter& one : line) one.Border = line.front().At + Reach(line.front()) - lack / 2;
  FindPlaces(line, 0);
  float gain = 0;
  for (const Fighter& one : line) {
    if (one.IsSummoner() || one.Walks || !isNear(one)) continue;
    float to = one.Body->IsRooted ? one.At : one.To;
    gain = std::max(gain, one.At - one.Yields - to);
  }
  gain = std::min(gain, mostGained);
  auto move = [&](Fighter& one, float off, float ahead) {
    if (one.IsSummoner() || one.Body->IsRooted || one.Walks) return;
    float by = gain * std::clamp(2 - off / aroundIt, 0.f, 1.f) * ahead;
    one.At += by;
    one.Yields += std::max(by, std::min(by + yieldsMore, 0.f));
  };
  for (Fighter& one : line) move(one, one.At - summoner->At, 1);
  for (Fighter& one : foes) move(one, -one.At - summoner->At, -1);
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
    std::ranges::sort(sides[i], {}, [](const Fighter& one) {  // Summoners stand behind their units.
      return std::tuple(one.HasJumped, one.IsSummoner(), -one.Order, one.Body->Id);
    });
    lines[i] = {sides[i].begin(), std::ranges::find(sides[i], true, &Fighter::HasJumped)};
  }

  FindLimits(sides[0], sides[1]);
  FindLimits(sides[1], sides[0]);
  for (int i : {0, 1}) GainRoom(lines[i], lines[1 - i]);

  constexpr float none = 1e6f;
  bool meet = !lines[0].empty() && !lines[1].empty();
  float border = meet ? Border(lines[0].front(), lines[1].front()) : none;
  for (Fighter& one : lines[0]) one.Border = border;
  for (Fighter& one : lines[1]) one.Border = border < none ? -border : none;
  for (auto line : lines) Queue(line);
  for (int i : {0, 1}) {
    std::span<Fighter> jumped = std::span(sides[i]).subspan(lines[i].size());
    for (Fighter& one : jumped) {  // Who is next before it?
      one.Border = none;
      for (const Fighter& foe : lines[1 - i]) {
        if (!IsPast(one, foe)) one.Border = std::min(one.Border, -foe.To - Reach(foe));
      }
    }
    Queue(jumped);
    for (const Fighter& one : sides[i]) {
      float ahead = Battle::Forward(one.Body->Side), way = one.To - one.Body->Position * ahead;
      if (way < 0 && one.Body->AnimatorWrapper.State() == Defs::Triggers::Attack) way *= striking;
      one.Body->StandAside(way * ahead);
    }
  }
}

}  // namespace App::Vis
