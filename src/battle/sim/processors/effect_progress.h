#pragma once

#include <map>
#include <memory>
#include <string>

#include "battle/sim/ecs/entity_set.h"
#include "battle/sim/processors/game_processor.h"
#include "battle/sim/stats.h"

namespace App::Battle::Processors {

// How one type of effect goes. One object serves all effects of its type: what changes stands in their components.
class IEffectLogic {
public:
  virtual ~IEffectLogic() = default;
  virtual void Update(const RunContext& context, int entity) = 0;
  virtual bool IsFinished(const RunContext& context, int entity) = 0;
};

// Runs the script of every effect that goes on, and passes on what scripts and perks have to tell: they raise the
// events themselves.
class EffectProgressProcessor : public GameProcessor {
public:
  explicit EffectProgressProcessor(ComponentLookup& lookup) : GameProcessor(lookup, {lookup.EffectProgress}) {}
  void Add(std::string effectType, std::unique_ptr<IEffectLogic> script);  // A type once.

  // Source is the effect, target can be -1.
  Event<int, int, const EffectStats&, const Components::EffectProgress&> OnEffectProgress;
  Event<const std::string&, int, int> OnUnitCast;                             // By source, on target.
  Event<const std::string&, int, const Lib::ECS::EntityList&> OnUnitAoECast;  // By source, on targets.
  Event<int, float, const EffectStats&> OnEffectMovement;
  Event<int, int, const EffectStats&> OnEffectEnded;

protected:
  void Run(const RunContext& context, const EntitySet& selected) override;

private:
  IEffectLogic* Find(const std::string& type);  // None of a type that has no script; the log says so once.
  void End(int effect);

  std::map<std::string, std::unique_ptr<IEffectLogic>, std::less<>> scripts;
};

}  // namespace App::Battle::Processors
