#include "battle/sim/processors/auras.h"

#include <algorithm>
#include <cmath>

#include "battle/sim/arithmetic.h"
#include "battle/sim/hits.h"
#include "battle/sim/skill_logic.h"
#include "battle/sim/status_manager.h"

namespace App::Battle::Processors {

AuraProcessor::AuraProcessor(ComponentLookup& lookup) : GameProcessor(lookup, {lookup.Aura}) {
  shouldRunWhenEmpty = true;  // Otherwise, statuses caused by the last aura would never end.
}

void AuraProcessor::Run(const RunContext& context, const EntitySet& selected) {
  playerZones.Clear();
  enemyZones.Clear();
  for (int carrier : selected) {
    // An aura can kill its own carrier or one that comes later in this loop. It can also add another aura to its
    // carrier, which only takes effect from the next pulse on.
    size_t count = Lookup.Aura.Has(carrier) ? Lookup.Aura[carrier].size() : 0;
    for (size_t i = 0; i < count; i++) {
      if (!Lookup.Aura.Has(carrier) || i >= Lookup.Aura[carrier].size()) break;
      Components::AuraInfo aura = Lookup.Aura[carrier][i];  // A copy, because ApplyAura can change the list.
      ApplyAura(context, carrier, aura);
    }
  }
  ApplyStatuses(playerZones, Lookup.TargetMemory->PlayerSortedPositions());
  ApplyStatuses(enemyZones, Lookup.TargetMemory->EnemySortedPositions());
}

void AuraProcessor::ApplyAura(const RunContext& context, int carrier, const Components::AuraInfo& aura) {
  float center = Lookup.Position[carrier];
  CombatSide side = Lookup.Team[carrier];
  auto getPower = [&] { return Scale(aura.Power, Lookup.Stats[carrier]->Attack); };
  switch (aura.AuraType) {
    case AuraTypes::FireAura:
      Lookup.HitCalculator->HitInArea(context, carrier, center - aura.Range, center + aura.Range, getPower());
      break;
    case AuraTypes::HealingAura:
      Lookup.HitCalculator->SplashHeal(side, center, aura.Range, getPower(), /*ignoreCharacters*/ true);
      break;
    case AuraTypes::CustomPulsingAura:
      Lookup.SkillLogic->Raise(Skills::SkillEvents::OnAuraPulse, carrier, /*target*/ -1, context);
      break;
    default:
      if (StatusManager::IsStatusHostile(aura.Status)) side = FlipSide(side);
      Zones& zones = side == CombatSide::Enemy ? enemyZones : playerZones;
      zones.Add(aura.Status, center - aura.Range, center + aura.Range);
  }
}

void AuraProcessor::ApplyStatuses(Zones& zones, std::span<const UnitPosition> units) {
  zones.Sort();
  for (const UnitPosition& unit : units) {
    zones.MoveTo(unit.Position);
    if (!Lookup.IsUnit(unit.Id)) continue;
    for (int i = 1; i < UnitStatusCount; i++) {  // Skips UnitStatuses::None.
      auto status = static_cast<UnitStatuses>(i);
      bool isInAura = zones.IsCovered(status) && Lookup.Health.Has(unit.Id);
      Lookup.StatusManager->ToggleAuraStatus(unit.Id, status, isInAura);
    }
  }
}

void AuraProcessor::Zones::Clear() {
  edges.clear();
  passedEdges = 0;
  coverCounts = {};
}

void AuraProcessor::Zones::Add(UnitStatuses status, float left, float right) {
  if (std::isnan(left) || std::isnan(right)) return;  // Happens if both the range and the position are infinite.
  edges.push_back({left, 1, status});
  edges.push_back({right, -1, status});
}

void AuraProcessor::Zones::Sort() { std::ranges::stable_sort(edges, {}, &Edge::position); }

void AuraProcessor::Zones::MoveTo(float position) {
  while (passedEdges < edges.size() && edges[passedEdges].position < position) {
    const Edge& edge = edges[passedEdges];
    coverCounts[size_t(edge.status)] += edge.change;
    passedEdges++;
  }
}

}  // namespace App::Battle::Processors
