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

// Template data: the pool sizes for each type of object in a battle. Currently unused: BattleCache defines its own.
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
  const Group* GetGroup(GroupType type) const;  // Returns null if there is none.
};
ENUM_NAMES(KvBattlePoolData::GroupType, Unit, Summoner, Projectile, Effect, GroundStep, Builder)

// Fills the object pools with bodies while a battle loads, and reuses bodies from the previous battle. Part of the
// templates Prefabs/Battle/BattlePool and BattlePoolTutorial, which define how many bodies are created.
class BattleCache final : public Core::BehaviourGod {
public:
  static Ref<BattleCache> CreateInstance(Ref<Engine::Object> parent, bool isTutorial);

  // Reports its progress, from 45 to 70 percent, through the session's LoadStepAction.
  Engine::Coroutine Pool(IBattleSession& session);
  Vis::UnitSizes UnitSizes;  // Set by Pool.

  // Releases all object pools except the lobby's, and all cached template files. Call this before unloading the asset
  // bundles that contain them.
  static void ReleaseBattlePoolAndCache();

  int Units = 2;  // Initial number of bodies of each type. The pools grow if necessary.
  int Projectiles = 2;
  FIELDS(Units, Projectiles)

private:
  Engine::Coroutine PoolUnits(IBattleSession& session);
  void PoolUnit(const Battle::UnitStats& unit, std::vector<UnitSizes::UnitSurface>& sizes);
  void PoolEffects(const Battle::PlayerConfig& side, IEffectManager& effects);
  void PoolSummoner(const std::string& id);
  void MakePool(const Ref<Engine::Object>& original, int count);
  void ReleaseUnused();  // Releases the pools and templates that only the previous battle needed.

  std::vector<std::string> pooledPrefabs;  // The names of all templates that have a pool in this battle.
  std::vector<std::string> cachedPrefabs;  // The template paths of all units and summoners in this battle.
};

}  // namespace App::Vis
