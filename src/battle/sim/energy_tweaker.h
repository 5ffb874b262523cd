#pragma once

#include <array>

#include "battle/sim/processors/game_processor.h"

namespace App::Battle {

// Adjusts how the summoners' energy and cards recharge, according to the battle's rules.
class EnergyTweaker : public Processors::GameProcessor {
public:
  explicit EnergyTweaker(ComponentLookup& lookup) : GameProcessor(lookup, {lookup.Character}) {}

  Event<int> OverdriveOn;  // Raised when a summoner's energy is full, which makes its cards recharge faster.
  Event<int> OverdriveOff;
  Event<int, int> MaxEnergyChanged;             // Index in EnergySteps (-1 before the first step), summoner.
  Event<int, int> NonLinearEnergyStageChanged;  // Summoner, index in NonLinearEnergies.

protected:
  void Run(const Lib::ECS::RunContext& context, const Lib::ECS::EntitySet& selected) override;

private:
  struct EnergyState {
    bool isOverdriveOn = false;
    int stage = 0;
    int step = 0;
  };
  void UpdateOverdrive(int summoner, EnergyState& energy);
  void MonitorNonlinearity(int summoner, EnergyState& energy);
  void MonitorEnergySteps(int summoner, EnergyState& energy, int time);

  std::array<EnergyState, 2> energies;  // For the left and the right summoner.
};

}  // namespace App::Battle
