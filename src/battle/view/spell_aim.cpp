#include "battle/view/spell_aim.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "battle/sim/battle_logic.h"
#include "battle/sim/processors/effect_progress.h"
#include "battle/sim/processors/target_memory.h"
#include "battle/sim/sync_pvp.h"
#include "battle/skills/filters.h"
#include "figure/visual.h"

namespace App::Vis {

namespace {

struct Target {
  int Unit;
  float LogicX, VisualX;
};

// Returns +1 if the side fights towards the right edge of the screen, otherwise -1.
float GetVisibleDirection(const Battle::ComponentLookup& lookup, Battle::CombatSide side) {
  return Battle::Forward(lookup.Logic->FlippedSides ? Battle::FlipSide(side) : side);
}

// Returns all units that the spell can affect.
std::vector<Target> FindTargets(const Battle::ComponentLookup& lookup, const Battle::EffectStats& spell,
                                Battle::CombatSide caster) {
  constexpr float unlimitedRange = 1000;
  // GetAllTargetsFor returns the opponents of a side. So to find allies, pass the opposite side.
  Battle::CombatSide attackingSide = spell.Friendly ? Battle::FlipSide(caster) : caster;
  std::vector<Target> targets;
  for (int unit :
       lookup.TargetMemory->GetAllTargetsFor(attackingSide, 0, unlimitedRange, Battle::Skills::unitOnly.get())) {
    if (!lookup.Visual.Has(unit)) continue;
    const auto& body = static_cast<const Visual&>(*lookup.Visual[unit]);
    targets.push_back({unit, body.Position, body.Position + body.LaneOffset()});
  }
  return targets;
}

// Returns the position nearest to `position` at which a spell reaches as many of the given positions as possible.
float FindBestPosition(float position, float range, const std::vector<float>& targets) {
  // `safetyMargin` makes sure that a unit is still reached if it steps back a little.
  constexpr float safetyMargin = 0.1f, rounding = 0.001f;
  float maxDistance = range - safetyMargin, bestPosition = position;
  auto countTargets = [&](float candidate) {
    return std::ranges::count_if(targets,
                                 [&](float target) { return std::abs(target - candidate) < maxDistance + rounding; });
  };
  auto mostTargets = countTargets(position);
  for (float target : targets) {
    // The two outermost positions from which the spell still reaches this target.
    for (float candidate : {target - maxDistance, target + maxDistance}) {
      auto reachedTargets = countTargets(candidate);
      bool isCloser = std::abs(candidate - position) < std::abs(bestPosition - position);
      bool isBetter = reachedTargets > mostTargets || (reachedTargets == mostTargets && isCloser);
      if (!isBetter) continue;
      mostTargets = reachedTargets;
      bestPosition = candidate;
    }
  }
  return bestPosition;
}

// Returns the speed of a unit in lane units per millisecond. It is positive if the unit walks towards the enemy
// summoner.
float GetForwardSpeed(const Battle::ComponentLookup& lookup, int entity) {
  if (!lookup.Moving.Has(entity)) return 0;
  return lookup.Moving[entity].Speed * lookup.Time[entity].Movement * Battle::Forward(lookup.Team[entity]);
}

// Predicts how far a unit will move towards the enemy summoner within `time` milliseconds. If it walks now, it walks on
// until an opponent is within its range. This ignores what can't be known yet, such as the death of that opponent.
float PredictAdvance(const Battle::ComponentLookup& lookup, int unit, float time) {
  float speed = GetForwardSpeed(lookup, unit);
  if (speed <= 0) return speed * time;  // The unit stands or flees.
  const Battle::UnitStats& stats = *lookup.Stats[unit];
  Battle::CombatSide side = lookup.Team[unit];
  float position = lookup.Position[unit];
  // With this perk, units run past all others to the summoner.
  int opponent = stats.HasPerk("Siege1") ? lookup.GetPlayer(Battle::FlipSide(side))
                                         : lookup.TargetMemory->NearestTargetFor(side, position, /*targetable*/ true);
  if (opponent == -1) return speed * time;
  float distance = std::abs(lookup.Position[opponent] - position) - stats.Range;
  float approachSpeed = speed + GetForwardSpeed(lookup, opponent);
  // A unit that still walks although its opponent is within range can't attack, so it won't stop.
  bool willStop = distance > 0 && distance < approachSpeed * time;
  return speed * (willStop ? distance / approachSpeed : time);
}

// Returns how many milliseconds from now the spell will act for the first time if the player casts it now.
float GetTimeUntilStrike(const Battle::ComponentLookup& lookup, const Battle::EffectStats& spell) {
  // The cast is processed in the next simulation step. It takes effect one step later, or in a real-time match when the
  // server has sent it to both devices.
  constexpr int step = Battle::BattleLogic::FRAME_LIMIT_MS;
  int castDelay = step + (lookup.Match ? lookup.Match->UseDelay() : step);
  return float(castDelay + lookup.EffectForwarder->GetDelay(spell));
}

}  // namespace

SpellPosition AimSpell(const Battle::ComponentLookup& lookup, int card, float fingerX) {
  const Battle::EffectStats& spell = *lookup.EffectStats[card];
  Battle::CombatSide caster = lookup.Team[card];
  float time = GetTimeUntilStrike(lookup, spell);
  std::vector<float> futureLogicX;
  float totalMovement = 0, totalVisualX = 0;
  for (const Target& target : FindTargets(lookup, spell, caster)) {
    bool isUnderFinger = std::abs(target.VisualX - fingerX) < spell.Range;
    if (!isUnderFinger) continue;
    float movement = PredictAdvance(lookup, target.Unit, time) * GetVisibleDirection(lookup, lookup.Team[target.Unit]);
    futureLogicX.push_back(target.LogicX + movement);
    totalMovement += movement;
    totalVisualX += target.VisualX + movement;
  }
  // A hurricane starts at the near edge of its range, behind all targets.
  if (spell.Type == "Hurricane") {
    float direction = GetVisibleDirection(lookup, caster);
    float start = (fingerX * direction) - spell.Range;
    for (float target : futureLogicX) start = std::min(start, target * direction);
    return {start * direction, fingerX};
  }
  if (futureLogicX.empty()) return {fingerX, fingerX};
  // Follow the units, but only until the spell strikes in their midst: some players already aim ahead of them.
  auto count = float(futureLogicX.size());
  auto [left, right] = std::minmax({fingerX, fingerX + totalMovement / count});
  float position = std::clamp(totalVisualX / count, left, right);
  return {FindBestPosition(position, spell.Range, futureLogicX), position};
}

float FindVisiblePosition(const Battle::ComponentLookup& lookup, const Battle::EffectStats& spell,
                          Battle::CombatSide caster, float position) {
  std::vector<float> visible;
  for (const Target& target : FindTargets(lookup, spell, caster)) {
    if (std::abs(target.LogicX - position) < spell.Range) visible.push_back(target.VisualX);
  }
  return FindBestPosition(position, spell.Range, visible);
}

}  // namespace App::Vis
