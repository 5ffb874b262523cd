/*
 * Advances each active effect through the script registered for its type, and deletes the effect
 * once the script reports that it is finished. An effect without a script ends in the first run
 * that selects it.
 */
#include "battle/sim/processors/effect_progress.h"

#include <fmt/format.h>

#include "base/logging.h"

namespace App::Battle::Processors {

void EffectProgressProcessor::Add(std::string effectType, std::unique_ptr<IEffectLogic> script) {
  // Find also leaves an entry for unknown types, so a script has to be added before the first
  // effect of its type runs.
  auto [entry, isNew] = scripts.try_emplace(std::move(effectType), std::move(script));
  if (!isNew) throw Error(fmt::format("There is already a script for the effect type \"{}\".", entry->first));
}

void EffectProgressProcessor::Run(const RunContext& context, const EntitySet& selected) {
  for (int effect : selected) {
    IEffectLogic* script = Find(Lookup.EffectStats[effect]->Type);
    if (script) script->Update(context, effect);
    if (!script || script->IsFinished(context, effect)) End(effect);
  }
}

IEffectLogic* EffectProgressProcessor::Find(const std::string& type) {
  auto [entry, isUnknown] = scripts.try_emplace(type);  // Stores null for an unknown type, to report it only once.
  if (isUnknown) Dbg::Logging::Get("skills").Error(fmt::format("There is no script for the effect type \"{}\".", type));
  return entry->second.get();
}

void EffectProgressProcessor::End(int effect) {
  if (OnEffectEnded.HasListeners()) {
    int target = Lookup.Target.Has(effect) ? Lookup.Target[effect] : -1;
    std::shared_ptr<EffectStats> stats = Lookup.EffectStats[effect];
    // Raised before the deletion, so listeners can still read the effect's components.
    OnEffectEnded(effect, target, *stats);
  }
  Lookup.Manager.DeleteEntity(effect);
}

}  // namespace App::Battle::Processors
