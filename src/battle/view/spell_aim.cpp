#include "battle/view/spell_aim.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "battle/sim/battle_logic.h"
#include "battle/sim/processors/target_memory.h"
#include "battle/skills/filters.h"
#include "figure/visual.h"

namespace App::Vis {

namespace {

struct Target {
  float LogicX, VisualX;
};

// Returns the positions of all units that the spell can affect.
std::vector<Target> FindTargets(const Battle::ComponentLookup& lookup, const Battle::EffectStats& spell,
                                Battle::CombatSide caster) {
  constexpr float unlimitedRange = 1000;
  // GetAllTargetsFor returns the opponents of a side, so pass the opposite side to find allies.
  Battle::CombatSide attackingSide = spell.Friendly ? Battle::FlipSide(caster) : caster;
  std::vector<Target> targets;
  for (int unit :
       lookup.TargetMemory->GetAllTargetsFor(attackingSide, 0, unlimitedRange, Battle::Skills::unitOnly.get())) {
    if (!lookup.Visual.Has(unit)) continue;
    const auto& body = static_cast<const Visual&>(*lookup.Visual[unit]);
    targets.push_back({body.Position, body.Position + body.LaneOffset()});
  }
  return targets;
}

// Returns the position where a spell reaches the most targets. If there are several, returns the one nearest to
// `position`.
float FindBestPosition(float position, float range, const std::vector<float>& targets) {
  // `safetyMargin` ensures that the spell still reaches a unit that steps back a little.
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

}  // namespace

float AimSpell(const Battle::ComponentLookup& lookup, int card, float fingerX) {
  const Battle::EffectStats& spell = *lookup.EffectStats[card];
  Battle::CombatSide caster = lookup.Team[card];
  std::vector<float> logicPositions;
  for (const Target& target : FindTargets(lookup, spell, caster)) {
    if (std::abs(target.VisualX - fingerX) < spell.Range) logicPositions.push_back(target.LogicX);
  }
  if (spell.Type != "Hurricane") return FindBestPosition(fingerX, spell.Range, logicPositions);
  // A hurricane moves forwards, so it starts at the near edge of its range, behind all targets.
  float direction = Battle::Forward(lookup.Logic->FlippedSides ? Battle::FlipSide(caster) : caster);
  float start = (fingerX * direction) - spell.Range;
  for (float position : logicPositions) start = std::min(start, position * direction);
  return start * direction;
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
