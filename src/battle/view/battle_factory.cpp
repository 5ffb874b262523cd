#include "battle/view/battle_factory.h"

#include <algorithm>

#include "battle/sim/stats.h"
#include "battle/view/battle_env.h"
#include "battle/view/battle_templates.h"
#include "common/persistent_data.h"
#include "data/globals.h"
#include "engine/core/random.h"
#include "figure/customisation.h"
#include "figure/defs.h"
#include "figure/paths.h"
#include "figure/projectile_visual.h"
#include "figure/props.h"
#include "figure/prototype.h"
#include "motion/visual_utils.h"
#include "res/async_resource_factory.h"
#include "res/resource_manager.h"
#include "ui/game.h"

namespace App::Vis {

using Engine::Object;
using Lib::Res::ResourceManager;
using Lib::Vis::Utils;

namespace {

constexpr int MaxSortingOrder = 20000;
constexpr int OrderInterval = 50;
// How much further in front the second summoner is drawn than the first, as a multiple of the lane's depth. This puts
// it in front of all units.
constexpr int SummonerDepthStep = 10;
// Parts with a lower sorting order belong to the ground and keep their order.
constexpr int FixedOrderLimit = -30000;

}  // namespace

// Rounds the order to steps of OrderInterval, which leaves room for the parts of each body.
int BattleFactory::Offset01ToSortingOrder(float offset01) {
  int order = int(MaxSortingOrder * offset01);
  return order - (order % OrderInterval) + (OrderInterval / 2);
}

// Takes the body from a pool. Removed bodies return to the pool instead of being destroyed, because the simulation may
// still refer to them. If no body is free, the pool creates another one.
Ref<Visual> BattleFactory::CreateBody(const Ref<Object>& bodyTemplate, const std::string& name) {
  ResourceManager& resources = *ResourceManager::Current();
  if (!resources.ObjectPool->GetMicroPool(bodyTemplate)) resources.ObjectPool->CreatePool(bodyTemplate, 0);
  Ref<Object> object = resources.Instantiate(bodyTemplate);
  object->Name = name;
  return object->Get<Visual>();
}

void BattleFactory::SetSortingOrder(Visual& body, float offset01) {
  int order = Offset01ToSortingOrder(offset01);
  Utils::SetSortingOrderOffset(order - body.SortingOrder, *body.Owner(), {FixedOrderLimit, {}});
  body.SortingOrder = order;
}

void BattleFactory::BringToFront(Visual& body) {
  // Large enough to be in front of even the second summoner.
  constexpr int offset = 2 * SummonerDepthStep * MaxSortingOrder;
  Utils::SetSortingOrderOffset(offset, *body.Owner(), {FixedOrderLimit, {}});
}

// Returns the Y coordinate of a new unit. Each type of unit has its own strip of the lane, within which the position is
// random.
float BattleFactory::GenerateUnitPosY(const std::string& unitId, Battle::CombatSide side) {
  const auto& unitTypes = UnitSizes.ForSide(side);
  auto unitType = std::ranges::find(unitTypes, unitId, &UnitSizes::UnitSurface::UnitId);
  float stripWidth = unitTypes.empty() ? 1 : 1.0f / float(unitTypes.size());
  float stripStart = unitType == unitTypes.end() ? 0 : stripWidth * float(unitType - unitTypes.begin());
  return context.Env->Offset01ToPosY(Engine::Random.Float(stripStart, stripStart + stripWidth));
}

Battle::IVisualUnit& BattleFactory::CreateUnit(const Battle::UnitStats& stats, int id, Battle::CombatSide side) {
  Ref<Prototype> prototype = BattleTemplates::Unit(stats.Id);
  Ref<Visual> body = CreateBody(BattleTemplates::Body(*prototype, stats.Stars), stats.Id);
  body->Stars = stats.Stars;
  Utils::ApplyAllSortingOverriders(*body->Owner(), Offset01ToSortingOrder);
  body->Prototype = prototype;
  body->PermanentBar = stats.HPBar;
  body->Type = VisType::Unit;
  body->UseHealthBar = stats.Level > 0;  // Builders have no level and no bar.
  body->IsRooted = stats.Speed <= 0;
  body->Level = stats.Level;
  body->SetPositionY(GenerateUnitPosY(prototype->Id(), side));
  SetSortingOrder(*body, context.Env->PosYToOffset01(body->PositionY()));
  body->Init(context);
  body->Id = id;
  return *body;
}

namespace {

// Where a projectile leaves the shooter's body, and in which direction.
struct Muzzle {
  Vector3 Position;
  Vector3 Direction = {1, 0, 0};
};

Muzzle ChooseMuzzle(Visual& shooter) {
  std::vector<const PoiVec2*> muzzles = shooter.PoiVecList(Defs::Poi::Attack);
  std::erase(muzzles, nullptr);
  if (!muzzles.empty()) {
    const PoiVec2& muzzle = *Engine::Random.Pick(muzzles);
    Vector3 position = muzzle.PoiFrom->Position();
    return {position, muzzle.PoiTo->Position() - position};
  }
  Ref<Object> point = shooter.Poi(Defs::Poi::Attack);
  return {(point ? point : shooter.Center())->Position()};
}

}  // namespace

Battle::IVisualUnit& BattleFactory::CreateProjectile(Battle::IVisualUnit& attacker, Battle::IVisualUnit& receiver,
                                                     int id) {
  auto& shooter = static_cast<Visual&>(attacker);
  auto& target = static_cast<Visual&>(receiver);
  Ref<Prototype> prototype = BattleTemplates::Projectile(*shooter.Prototype);
  Ref<Visual> body =
      CreateBody(prototype->GetBattleVisual(shooter.Stars), shooter.Owner()->Name + "_" + prototype->Id());
  auto& projectile = static_cast<ProjectileVisual&>(*body);
  projectile.Prototype = prototype;
  projectile.Type = VisType::Projectile;
  projectile.SetTeam(shooter.Side);
  projectile.Id = id;

  Muzzle muzzle = ChooseMuzzle(shooter);
  projectile.SetPositionY(muzzle.Position.y);
  Vector2 targetPoint = {target.Position, target.PositionY()};
  Ref<Object> impactPoint = projectile.ImpactPoi.empty() ? nullptr : target.Poi(projectile.ImpactPoi);
  if (impactPoint) targetPoint = {impactPoint->Position().x, impactPoint->Position().y};
  projectile.Init({shooter.Position, muzzle.Position.y}, targetPoint, muzzle.Position, muzzle.Direction, &shooter,
                  &target);
  projectile.Init(context);
  Utils::SetSortingOrderOffsetAbove(*target.Owner(), *body->Owner());
  return projectile;
}

Battle::IVisualUnit& BattleFactory::CreateCharacter(const Battle::CharacterStats& stats, int id) {
  Ref<Prototype> prototype = BattleTemplates::Character(stats.Id);
  Ref<Visual> body = CreateBody(BattleTemplates::Body(*prototype, 1), stats.Id);
  if (Ref<CustomVisualDataContainer> clothes = body->Get<CustomVisualDataContainer>()) {
    bool isEnemy = stats.Name != Db::Globals::SummonerMale;  // BattleConfig gives this name to the player's summoner.
    clothes->SetCustomisations(stats.SpriteOptions, prototype->Id(), isEnemy);
  }
  body->CommonReset.UpdateOriginalColors();
  body->SetPositionY(context.Env->CharacterY());
  // The first summoner is drawn at its real depth, and the second one in front of all units.
  SetSortingOrder(*body, context.Env->PosYToOffset01(body->PositionY()) + float(SummonerDepthStep * charIndex));
  charIndex++;
  body->Type = VisType::Character;
  body->Prototype = prototype;
  body->UseHealthBar = true;
  body->Init(context);
  body->Id = id;
  body->OnVisualDamaged.Add<&BattleEnv::OnSummonerDestroyed>(context.Env.Get());
  return *body;
}

void BattleFactory::CreateDropItem(Visual& unit, const std::string& item) {
  Ref<DropItem> drop = ResourceManager::Current()->Instantiate(Paths::DropItemPath)->Get<DropItem>();
  if (Ref<AsyncResourceFactory> resources = Game().AsyncFactory) {
    resources->GetItemIcon(
        item,
        [drop](Ref<const Engine::Sprite> icon) {
          if (drop) drop->SetSprite(icon);
        },
        /*img*/ nullptr, drop->Icon);
  }
  drop->Fade(unit);
}

Ref<Object> BattleFactory::LoadEnv(const std::string& name) {
  constexpr auto LastCachedEnv = "LastCachedEnv";
  PersistentData& data = *Game().PersistentData;
  Ref<ResourceManager> resources = ResourceManager::Current();
  std::string path = Paths::EnvDir + name + "/" + name;
  std::optional<std::string> lastPath = data.PopData<std::string>(LastCachedEnv);
  // Unloads the asset bundle of the previous environment. If the environment isn't in a bundle, it stays in memory.
  if (lastPath && *lastPath != path) resources->ReleasePrefab(*lastPath);
  Ref<Object> envTemplate = resources->PrefabCache.Cache(path);
  if (envTemplate) data.PushData(LastCachedEnv, path);
  return envTemplate;
}

Ref<BattleEnv> BattleFactory::CreateEnv(const Ref<Object>& envTemplate) {
  Ref<BattleEnv> env = ResourceManager::Current()->Instantiate(envTemplate)->Get<BattleEnv>();
  // Keep the environment when the scene is closed. BattleSession destroys it, unless another tutorial battle follows
  // and reuses it.
  env->Owner()->Keep();
  env->Name = envTemplate->Name;
  return env;
}

}  // namespace App::Vis
