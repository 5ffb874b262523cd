#pragma once

#include <map>
#include <memory>
#include <string>

#include "battle/sim/ecs/entity_set.h"
#include "battle/sim/processors/game_processor.h"
#include "battle/sim/stats.h"

namespace App::Battle::Processors {

// The script for one type of effect. The same object handles all effects of this type, so their state is stored in
// components.
class IEffectLogic {
public:
  virtual ~IEffectLogic() = default;
  virtual void Update(const RunContext& context, int entity) = 0;
  virtual bool IsFinished(const RunContext& context, int entity) = 0;
};

// Runs the scripts of all active effects. Scripts and perks also raise this class's events to report their actions.
class EffectProgressProcessor : public GameProcessor {
public:
  explicit EffectProgressProcessor(ComponentLookup& lookup) : GameProcessor(lookup, {lookup.EffectProgress}) {}
  void Add(std::string effectType, std::unique_ptr<IEffectLogic> script);  // Throws if the type already has a script.

  // Effect, target. Both can be -1.
  Event<int, int, const EffectStats&, const Components::EffectProgress&> OnEffectProgress;
  Event<const std::string&, int, int> OnUnitCast;                             // Effect name, source, target.
  Event<const std::string&, int, const Lib::ECS::EntityList&> OnUnitAoECast;  // Effect name, source, targets.
  Event<int, float, const EffectStats&> OnEffectMovement;
  Event<int, int, const EffectStats&> OnEffectEnded;

protected:
  void Run(const RunContext& context, const EntitySet& selected) override;

private:
  IEffectLogic* Find(const std::string& type);  // Returns null if the type has no script, and logs this once per type.
  void End(int effect);

  std::map<std::string, std::unique_ptr<IEffectLogic>, std::less<>> scripts;
};

}  // namespace App::Battle::Processors
