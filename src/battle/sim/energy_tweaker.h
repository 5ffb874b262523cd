#pragma once

#include <array>

#include "battle/sim/processors/game_processor.h"

namespace App::Battle {

// Changes how the summoners' energy and cards recharge, according to the rules of this battle.
class EnergyTweaker : public Processors::GameProcessor {
public:
  explicit EnergyTweaker(ComponentLookup& lookup) : GameProcessor(lookup, {lookup.Character}) {}

  Event<int> OverdriveOn;  // The summoner's energy is full, which makes its cards recharge faster.
  Event<int> OverdriveOff;
  Event<int, int> MaxEnergyChanged;             // Step, summoner.
  Event<int, int> NonLinearEnergyStageChanged;  // Summoner, stage.

protected:
  void Run(const Lib::ECS::RunContext& context, const Lib::ECS::EntitySet& selected) override;

private:
  struct Energy {
    bool overdrive = false;
    int stage = 0;
    int step = 0;
  };
  void MonitorOverdrive(int summoner, Energy& energy);
  void MonitorNonlinearity(int summoner, Energy& energy);
  void MonitorEnergySteps(int summoner, Energy& energy, int time);

  std::array<Energy, 2> energies;  // Of the left and the right summoner.
};

}  // namespace App::Battle
