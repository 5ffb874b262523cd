#pragma once

#include <string>
#include <vector>

#include "battle/view/battle_factory.h"
#include "battle/view/battle_session.h"
#include "framework/behaviour_god.h"

namespace App::Battle {
struct UnitStats;
}

namespace App::Vis {

// Makes all bodies that a battle will need before it begins, and keeps them for the next one if that needs them too.
class BattleCache final : public Core::BehaviourGod {
public:
  static Ref<BattleCache> CreateInstance(Ref<Engine::Object> parent, bool tutorial);

  // Tells its steps to the session: from 46 on with every unit, then 60, 63 and 70.
  Engine::Routine Pool(IBattleSession& session, UnitSizes& sizes);

  static void ReleaseBattlePoolAndCache();  // All of it, but for what the menus need.

  // How many are made at first, and how many there may be.
  struct PoolRec {
    std::string Name;  // "Unit" or "Projectile".
    int InitialCount = 1;
    int MaxCount = -1;
    FIELDS(Required(Name), InitialCount, MaxCount)
  };
  std::vector<PoolRec> PoolRecs;
  FIELDS(PoolRecs)

private:
  struct Kept;  // What this battle has put into pools and cache.
  Engine::Routine PoolUnits(IBattleSession& session, UnitSizes& sizes, Kept& kept);
  Engine::Routine PoolSkills(IBattleSession& session, Kept& kept);
  Engine::Routine PoolSummoner(std::string id, Kept& kept);
};

}  // namespace App::Vis
