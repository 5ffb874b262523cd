/*
 * Prepares the bodies, projectiles and effects of a battle while it loads, spreading the work over
 * several frames. Pool runs the stages in order: units, effects, summoners, and finally the
 * release of leftovers. Along the way, the unit and summoner stages record what they use in
 * pooledPrefabs and cachedPrefabs. ReleaseUnused compares these lists with those stored by the
 * previous battle, so it has to run after both are complete.
 */
#include "battle/view/battle_cache.h"

#include <algorithm>

#include "battle/view/battle_handler.h"
#include "battle/view/battle_templates.h"
#include "battle/view/battle_visual.h"
#include "common/persistent_data.h"
#include "engine/core/coroutine.h"
#include "engine/system/clock.h"
#include "figure/paths.h"
#include "figure/visual.h"
#include "res/resource_manager.h"
#include "ui/game.h"

namespace App::Vis {

using Engine::Object;
using Lib::Res::ResourceManager;

namespace {

// Keys in PersistentData, through which the names reach the next battle's cache.
constexpr auto LastPooledPrefabs = "LastPooledPrefabs", LastChachedPrefabs = "LastChachedPrefabs";

// Adds each unit to the list, followed by the units that it can summon.
void CollectAllPoolable(const std::vector<std::shared_ptr<Battle::UnitStats>>& units,
                        std::vector<const Battle::UnitStats*>& allUnits) {
  // Goes depth first: if A summons B and B summons C, the result is A, B, C. Repeated units stay
  // in the list. A unit must not be able to summon itself, even indirectly, or the recursion
  // wouldn't end.
  for (const auto& unit : units) {
    allUnits.push_back(unit.get());
    CollectAllPoolable(unit->SummonableUnits, allUnits);
  }
}

// The pointers are borrowed from the configuration, which has to outlive the list.
std::vector<const Battle::UnitStats*> AllUnits(const Battle::PlayerConfig& side) {
  std::vector<const Battle::UnitStats*> allUnits;
  CollectAllPoolable(side.Team, allUnits);
  return allUnits;
}

// Also works without a slash: rfind then returns npos, and adding 1 wraps around to 0, so the
// whole path is returned. "A/B/Card" becomes "Card".
std::string GetBaseName(std::string_view path) { return std::string(path.substr(path.rfind('/') + 1)); }

// Limits the work per frame, so that the loading screen stays responsive.
class FrameBudget {
public:
  bool IsExceeded() const { return Engine::Clock::RealSeconds() - startTime > maxSeconds; }

private:
  static constexpr double maxSeconds = 0.012;
  // Taken when the object is created, so assigning a new FrameBudget after a pause restarts the
  // measurement.
  double startTime = Engine::Clock::RealSeconds();
};

}  // namespace

// The result points into PoolRecs and becomes invalid when that vector changes.
const KvBattlePoolData::Group* KvBattlePoolData::GetGroup(GroupType type) const {
  auto found = std::ranges::find(PoolRecs, type, &Group::Type);
  return found == PoolRecs.end() ? nullptr : &*found;
}

Ref<BattleCache> BattleCache::CreateInstance(Ref<Object> parent, bool isTutorial) {
  const char* path = isTutorial ? Paths::CardPoolForTutorialPrefab : Paths::CardPoolMainPrefab;
  Ref<Object> poolTemplate = Engine::World::Current().Templates.Load(path);
  if (!poolTemplate) throw Error("Can't load the template \"" + std::string(path) + "\"");
  // Captures nothing, so it remains usable after this function has returned.
  Prototype::BattleVisualNotExistsFallback = [] { return BattleTemplates::Unit("Placeholder")->GetBattleVisual(1); };
  return Engine::Instantiate(poolTemplate, parent)->Get<BattleCache>();
}

Engine::Coroutine BattleCache::Pool(IBattleSession& session) {
  // A reference, so that the object created below is stored in the pool itself and found again by
  // later calls.
  Ref<Object>& poolParent = ResourceManager::Current()->ObjectPool->PoolTransform;
  if (!poolParent) {
    poolParent = Object::New("ObjectPool");
    poolParent->Keep();
  }
  // Names from an earlier call would count as used in this battle, and ReleaseUnused would then
  // keep their resources.
  pooledPrefabs.clear();
  cachedPrefabs.clear();
  // This reference and the session are used across pauses, so both have to stay alive until the
  // coroutine has finished.
  const Battle::BattleConfig& config = *session.BattleConfig();
  co_await PoolUnits(session);
  IEffectManager& effects = *session.BattleVisual()->Effects;
  PoolEffects(config.Player, effects);
  PoolEffects(config.Enemy, effects);
  FrameBudget budget;
  for (const std::string& effect : BattleHandler::EffectNames()) {
    effects.Prepare(effect);
    // Checked after each effect, so every frame makes progress even if one effect takes longer
    // than the budget.
    if (!budget.IsExceeded()) continue;
    co_await Engine::NextFrame();
    budget = {};
  }
  session.LoadStepAction(60);  // Percent.
  PoolSummoner(config.Player.Stats->Id);
  PoolSummoner(config.Enemy.Stats->Id);
  session.LoadStepAction(63);
  co_await Engine::NextFrame();
  session.LoadStepAction(70);
  // Comes last, because anything not yet recorded would look unused and could be released.
  ReleaseUnused();
}

Engine::Coroutine BattleCache::PoolUnits(IBattleSession& session) {
  // PoolUnit only appends, so sizes from an earlier call have to be removed first.
  UnitSizes = {};
  const Battle::BattleConfig& config = *session.BattleConfig();
  std::vector<const Battle::UnitStats*> playerUnits = AllUnits(config.Player), enemyUnits = AllUnits(config.Enemy);
  int count = int(playerUnits.size() + enemyUnits.size());
  constexpr int firstPercent = 45, percentForUnits = 12;
  int progress = firstPercent;
  // Whole percents: 5 units advance by 2 each, from 45 to 55. The inner max prevents a division by
  // zero if there are no units, and the outer one keeps the step from rounding down to 0.
  int progressPerUnit = std::max(1, percentForUnits / std::max(1, count));
  FrameBudget budget;
  for (auto* units : {&playerUnits, &enemyUnits}) {
    for (const Battle::UnitStats* unit : *units) {
      // Comparing the addresses of the lists tells which side the unit belongs to.
      PoolUnit(*unit, units == &playerUnits ? UnitSizes.PlayerUnits : UnitSizes.EnemyUnits);
      progress += progressPerUnit;
      session.LoadStepAction(progress);
      if (!budget.IsExceeded()) continue;
      co_await Engine::NextFrame();
      budget = {};
    }
  }
}

void BattleCache::PoolUnit(const Battle::UnitStats& unit, std::vector<UnitSizes::UnitSurface>& sizes) {
  Ref<Prototype> prototype = BattleTemplates::Unit(unit.Id);
  cachedPrefabs.push_back(Paths::UnitPrototypeDir + unit.Id);
  constexpr int builders = 2;
  const std::string builder = "Builder";
  bool isBuilt = unit.BuilderRange > 0;  // A builder appears first and creates the unit.
  if (isBuilt) {
    cachedPrefabs.push_back(Paths::UnitPrototypeDir + builder);
    MakePool(BattleTemplates::Unit(builder)->GetBattleVisual(/*stars*/ 1), builders);
  }
  Ref<Object> body = BattleTemplates::Body(*prototype, unit.Stars);
  Rect box = body->Get<Visual>()->Box();
  // Records the area of the body at the unit's star level, so a box of 2 by 3 is stored as 6. A
  // unit that occurs twice gets two entries.
  sizes.push_back({prototype->Id(), box.width * box.height});
  MakePool(body, Units);
  if (prototype->Projectile)
    MakePool(BattleTemplates::Projectile(*prototype)->GetBattleVisual(unit.Stars), Projectiles);
}

// Prepares the effects that most battles need, and those of the side's units and spells.
void BattleCache::PoolEffects(const Battle::PlayerConfig& side, IEffectManager& effects) {
  for (const char* name : {"Flash", "Transparency", "Ability", "SummonPlayer", "SummonOpponent", "Death", "Heal",
                           "CriticalHit", "Stunned", "Slowed", "Poison", "Dust2Slow", "Swing"}) {
    effects.Prepare(name);
  }
  for (const Battle::UnitStats* unit : AllUnits(side)) {
    // Perk names double as effect names here.
    for (const std::string& perk : unit->Perks) effects.Prepare(perk);
    Ref<Object> impactEffect = BattleTemplates::Unit(unit->Id)->ImpactEffect;
    if (impactEffect) effects.Prepare(impactEffect->Name);
    // A manual effect takes precedence. The regular one is only considered for units that consist
    // of nothing but an effect, and effects marked LogicOnly are left out.
    const Battle::EffectStats* effect = unit->ManualEffect.get();
    if (!effect && unit->EffectOnly) effect = unit->EffectStats.get();
    if (effect && !effect->LogicOnly) effects.Prepare(effect->Type);
  }
}

void BattleCache::PoolSummoner(const std::string& id) {
  Ref<Prototype> prototype = BattleTemplates::Character(id);
  cachedPrefabs.push_back(Paths::CharacterPrototypeDir + id);
  // Summoners always use the body for one star, and one copy per side is requested.
  MakePool(BattleTemplates::Body(*prototype, 1), 1);
}

void BattleCache::MakePool(const Ref<Object>& original, int count) {
  // Lets callers pass a visual that may be missing without checking it first.
  if (!original) return;
  ResourceManager::Current()->ObjectPool->CreatePool(original, count);
  // Keeps the names unique, since several units can share a body, builder or projectile.
  if (std::ranges::find(pooledPrefabs, original->Name) == pooledPrefabs.end()) pooledPrefabs.push_back(original->Name);
}

// Stores the names that this battle uses, so that the next battle can compare them with its own. Returns the names that
// only the previous battle used.
static std::vector<std::string> ReplaceStoredNames(std::string_view key, const std::vector<std::string>& names) {
  PersistentData& data = *Game().PersistentData;
  // Has to be read before PushData replaces it. In the first battle nothing is stored, so the list
  // is empty and nothing gets released.
  std::vector<std::string> unused = data.PopData<std::vector<std::string>>(key).value_or(std::vector<std::string>());
  data.PushData(key, names);
  // If the previous battle used A, B and C and this one uses B and D, then A and C remain.
  std::erase_if(unused, [&](const std::string& name) { return std::ranges::find(names, name) != names.end(); });
  return unused;
}

// In a rematch, everything is reused.
void BattleCache::ReleaseUnused() {
  Ref<ResourceManager> resources = ResourceManager::Current();
  // Templates are released by path but pools by object name, which is why there are two lists.
  for (const std::string& path : ReplaceStoredNames(LastChachedPrefabs, cachedPrefabs)) resources->ReleasePrefab(path);
  for (const std::string& name : ReplaceStoredNames(LastPooledPrefabs, pooledPrefabs))
    resources->ObjectPool->Release(name);
}

void BattleCache::ReleaseBattlePoolAndCache() {
  // Pools are identified by name, so the paths below are reduced to their last part to match.
  std::vector<std::string> keptPools = {"NewLeaderboardItem"};
  for (std::string_view path :
       {Paths::CardPrefab, Paths::CardDetailPrefab, Paths::CardInventorySlotPrefab, Paths::ShopHeroOfferCardPrefab,
        Paths::ShopCardPrefab, Paths::CardInfoWindowPrefab, Paths::ArenaContentPrefab, Paths::ClansContentPrefab}) {
    keptPools.push_back(GetBaseName(path));
  }
  keptPools.push_back(GetBaseName(Paths::CardsContentPrefab()));
  keptPools.push_back(GetBaseName(Paths::VersusWindowPrefab()));
  ResourceManager::Current()->ObjectPool->ReleaseAll(keptPools);
  // Unlike the pools, the template cache is cleared without exceptions.
  ResourceManager::Current()->PrefabCache.ClearAll();
}

}  // namespace App::Vis
