#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "battle/sim/component_lookup.h"

namespace App::Db::AI {
struct AIState;
}

namespace App::Battle::AISM {

// Plays a scripted enemy's units and spells. Each card in the team has its own interval and needs neither energy nor a
// button.
class PressureAI {
public:
  PressureAI(ComponentLookup& lookup, int summoner, const std::vector<std::shared_ptr<UnitStats>>& team);

  // Call one of these functions when the enemy enters a new state. Both replace the planned spawns of all cards.
  // SetPressure: the higher the state's Pressure and a card's share of the Ratios, the more often the card is played.
  // SetDirectSpawns: each card is played at its fixed interval from FixedSpawnRate.
  void SetPressure(int currentTime, const Db::AI::AIState& state);
  void SetDirectSpawns(int currentTime, const Db::AI::AIState& state);
  // Changes the card's level by `levelChange`, starting with its next use. The card loses its extra perks and the
  // mission's attack and health factors.
  void UpdateUnitLevel(size_t slotIndex, int levelChange);
  void Update(int frameTime);

private:
  struct Slot {
    std::shared_ptr<UnitStats> stats;
    int interval = 0;              // Milliseconds between two uses.
    std::optional<int> nextSpawn;  // Unset if no use is planned.
  };
  void Schedule(Slot& slot, int time, bool immediately);
  void Spawn(const Slot& slot);

  ComponentLookup& lookup;
  const int summoner;
  std::vector<Slot> slots;
  int timeElapsed = 0;  // The sum of the frame times passed to Update, in milliseconds.
};

}  // namespace App::Battle::AISM
