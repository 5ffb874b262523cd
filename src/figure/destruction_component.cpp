/*
 * Turns health reports into breakage effects: ValueChanged compares the new health with the
 * previous one and plays the first listed stage that was crossed on the way down.
 */
#include "figure/destruction_component.h"

#include <algorithm>
#include <utility>

#include <fmt/format.h>

#include "figure/defs.h"

namespace App::Vis {

void DestructionComponent::Init(int, Visual& body, Ref<IEffectManager>) {
  lastHealth = INT_MAX;
  visual = &body;
}

void DestructionComponent::ValueChanged(int health) {
  int previousHealth = std::exchange(lastHealth, health);
  // With stages listed as 75, 50 and 25, a fall from 80 to 40 plays only 75, because list order
  // decides.
  auto stage = std::ranges::find_if(DamageStages, [&](const DamageStage& candidate) {
    return candidate.Value < previousHealth && candidate.Value >= health;
  });
  if (stage != DamageStages.end()) PlayStage(*stage);
}

void DestructionComponent::PlayStage(const DamageStage& stage) {
  if (!stage.Effect || !visual) return;
  visual->StartEffectOnVisual(fmt::format("Destruction{}{}", stage.Value, visual->Owner()->Id), stage.Effect,
                              std::string(Defs::Poi::Center));
}

}  // namespace App::Vis
