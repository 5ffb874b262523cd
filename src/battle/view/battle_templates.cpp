#include "battle/view/battle_templates.h"

#include "data/globals.h"
#include "figure/paths.h"
#include "res/resource_manager.h"

namespace App::Vis::BattleTemplates {

static Ref<Prototype> Find(const std::string& folder, const std::string& id) {
  Ref<Engine::Object> found = Lib::Res::ResourceManager::Current()->LoadPrefab(folder + id);
  return found ? found->Get<Prototype>() : nullptr;
}

static Ref<Prototype> Find(const std::string& folder, const std::string& id, const std::string& instead) {
  if (Ref<Prototype> found = Find(folder, id)) return found;
  if (Ref<Prototype> found = Find(folder, instead)) return found;
  throw Error("there is neither a prototype \"" + folder + id + "\" nor \"" + instead + "\"");
}

Ref<Prototype> Unit(const std::string& id) { return Find(Paths::UnitPrototypeDir, id, "Placeholder"); }
Ref<Prototype> Character(const std::string& id) { return Find(Paths::CharacterPrototypeDir, id, std::string(Db::Globals::SummonerMale)); }

}  // namespace App::Vis::BattleTemplates
