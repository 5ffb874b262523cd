#pragma once

#include <string>
#include <vector>

#include "battle/view/battle_session.h"
#include "engine/core/coroutine.h"
#include "figure/unit_sizes.h"
#include "framework/behaviour_god.h"

namespace App::Vis {

class IEffectManager;

class Prototype;

// How many of each kind of thing a battle may need, for templates that say so themselves.
class KvBattlePoolData final : public Engine::Component {
public:
  enum class GroupType { Unit, Summoner, Projectile, Effect, GroundStep, Builder };
  struct Group {
    GroupType Type = {};
    int InitialCount = 0, MaxCount = 0, MinimalCount = 0;
    bool UseMinimalCount = false;
    FIELDS(Type, InitialCount, MaxCount, MinimalCount, UseMinimalCount)
  };
  std::vector<Group> PoolRecs;
  FIELDS(PoolRecs)
  const Group* GetGroup(GroupType type) const;  // Null for none.
};
ENUM_NAMES(KvBattlePoolData::GroupType, Unit, Summoner, Projectile, Effect, GroundStep, Builder)

// Makes the bodies that a battle will need before it begins, and keeps them for the next one if that needs them too.
// How many of each stands on its template, Prefabs/Battle/BattlePool.
class BattleCache final : public Core::BehaviourGod {
public:
  static Ref<BattleCache> CreateInstance(Ref<Engine::Object> parent, bool tutorial);

  // Tells its steps to the session: from 46 on with every unit, then 60, 63 and 70.
  Engine::Coroutine Pool(IBattleSession& session);
  Vis::UnitSizes UnitSizes;  // Of the last Pool.

  static void ReleaseBattlePoolAndCache();  // All of it, but for what the menus need.

  int Units = 2;  // Of each kind; there can be more.
  int Projectiles = 2;
  FIELDS(Units, Projectiles)

private:
  Engine::Coroutine PoolUnits(IBattleSession& session);
  void PoolUnit(const Battle::UnitStats& unit, std::vector<UnitSizes::UnitSurface>& sizes);
  void PoolEffects(const Battle::PlayerConfig& side, IEffectManager& effects);
  void PoolSummoner(const std::string& id);
  void MakePool(const Ref<Engine::Object>& original, int count);
  void ReleaseUnused();  // Of the battle before.

  std::vector<std::string> pooledPrefabs;  // Names of the templates.
};

}  // namespace App::Vis
