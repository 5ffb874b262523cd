#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "battle/sim/component_lookup.h"

namespace App::Db::AI {
struct AIState;
}

namespace App::Battle::AISM {

// Brings the units and spells of a scripted enemy into battle: each card of its team has its own rhythm, and needs
// neither energy nor a button.
class PressureAI {
public:
  PressureAI(ComponentLookup& lookup, int summoner, const std::vector<std::shared_ptr<UnitStats>>& team);

  // A new rhythm for all cards: by the state's pressure, shared out by its ratios, or by its fixed rates.
  void SetPressure(int currentTime, const Db::AI::AIState& state);
  void SetDirectSpawns(int currentTime, const Db::AI::AIState& state);
  void Update(int frameTime);

private:
  struct Slot {
    std::shared_ptr<UnitStats> stats;
    int interval = 0;              // Milliseconds between two of them.
    std::optional<int> nextSpawn;  // None: it rests until the next state.
  };
  void Schedule(Slot& slot, int time, bool immediately);
  void Spawn(const Slot& slot);

  ComponentLookup& lookup;
  const int summoner;
  std::vector<Slot> slots;
  int timeElapsed = 0;  // Of its own clock, which stands still while it isn't asked.
};

}  // namespace App::Battle::AISM
