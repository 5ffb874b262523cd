/*
 * Turns IDs into prototypes, and prototypes into bodies that the battle can use. Unit and
 * Character look up a file by ID and throw only if the replacement can't be loaded either.
 * Projectile and Body start from a loaded prototype and check its body for the needed component.
 */
#include "battle/view/battle_templates.h"

#include "data/globals.h"
#include "figure/paths.h"
#include "figure/projectile_visual.h"
#include "res/resource_manager.h"

namespace App::Vis::BattleTemplates {

// Returns null if the file doesn't exist or is corrupt.
static Ref<Prototype> FindPrototype(const std::string& folder, const std::string& id) {
  // Stays null if the guarded load fails, which the overload below takes as its cue to try the
  // fallback.
  Ref<Engine::Object> prototypeObject;
  Engine::RunGuarded("a battle",
                     [&] { prototypeObject = Lib::Res::ResourceManager::Current()->LoadPrefab(folder + id); });
  return prototypeObject ? prototypeObject->Get<Prototype>() : nullptr;
}

static Ref<Prototype> FindPrototype(const std::string& folder, const std::string& id, const std::string& fallback) {
  if (Ref<Prototype> prototype = FindPrototype(folder, id)) return prototype;
  if (Ref<Prototype> prototype = FindPrototype(folder, fallback)) {
    // Cache the replacement, so that the missing file isn't searched for again.
    Lib::Res::ResourceManager::Current()->PrefabCache.Cache(folder + id, prototype->Owner());
    return prototype;
  }
  throw Error("Can't load the prototype \"" + folder + id + "\" or its replacement \"" + fallback + "\"");
}

Ref<Prototype> Unit(const std::string& id) { return FindPrototype(Paths::UnitPrototypeDir, id, "Placeholder"); }
Ref<Prototype> Character(const std::string& id) {
  return FindPrototype(Paths::CharacterPrototypeDir, id, std::string(Db::Globals::SummonerMale));
}

Ref<Prototype> Projectile(const Prototype& shooter) {
  Ref<Prototype> projectile = shooter.Projectile ? shooter.Projectile->Get<Prototype>() : nullptr;
  Ref<Engine::Object> body = projectile ? projectile->GetBattleVisual(/*stars*/ 1) : nullptr;
  // BattleVisual::FinishBattle casts projectile bodies to ProjectileVisual with static_cast, so a
  // body without that component must not get through.
  bool isUsable = body && body->Get<ProjectileVisual>();
  return isUsable ? projectile : FindPrototype("Prefabs/Battle/Projectiles/Prototypes/", "Arrow");
}

Ref<Engine::Object> Body(const Prototype& prototype, int stars) {
  Ref<Engine::Object> body = prototype.GetBattleVisual(stars);
  bool isUsable = body && body->Get<Visual>();
  // The replacement ignores `stars`: a unit with 3 stars and no usable body gets the placeholder's
  // body for 1 star.
  return isUsable ? body : Unit("Placeholder")->GetBattleVisual(/*stars*/ 1);
}

}  // namespace App::Vis::BattleTemplates
