/*
 * Answers questions about a unit's or character's template, and searches all such templates for
 * tools. A prototype is identified by the name of its object, and a figure's Visual gets a
 * reference back to it. The searches load every prototype file first and then filter the result,
 * so each call repeats the full load and reports its progress.
 */
#include "figure/prototype.h"

#include <algorithm>

#include "figure/paths.h"
#include "figure/visual.h"
#include "res/resource_manager.h"

namespace App::Vis {

using Engine::Object;
using Lib::Res::ResourceManager;

const std::string& Prototype::Id() const { return Owner()->Name; }

const Prototype::CustomData* Prototype::GetCustomData(std::string_view key) const {
  // The first entry with the key wins. The pointer leads into CustomDatas, so it becomes invalid
  // when that list is changed.
  auto found = std::ranges::find(CustomDatas, key, &CustomData::Key);
  return found == CustomDatas.end() ? nullptr : &*found;
}

Ref<Object> Prototype::GetBattleVisual(int stars) const {
  Ref<Object> firstVisual;
  // An exact match wins, but entries without a visual are skipped. With 1 star empty, 2 stars A
  // and 3 stars B, asking for 3 gives B, and asking for 1 or 5 gives A. The fallback is used only
  // if no entry has a visual.
  for (const StarsVisual& visual : Stars) {
    if (visual.Stars == stars && visual.BattleVisual) return visual.BattleVisual;
    if (!firstVisual) firstVisual = visual.BattleVisual;
  }
  if (!firstVisual && BattleVisualNotExistsFallback) return BattleVisualNotExistsFallback();
  return firstVisual;
}

void Prototype::PrepareFigure(Object& figure) const {
  Ref<Prototype> self = Owner()->Get<Prototype>();  // The same component as `this`, but not const.
  if (Ref<Visual> body = figure.Get<Visual>()) body->Prototype = self;
}

namespace PrototypeUtils {

Ref<const Engine::Sprite> GetPlaceholderIcon() {
  return ResourceManager::Current()->Load<const Engine::Sprite>("Sprites/Items/Placeholder/item_placeholder");
}

Ref<Object> GetPlaceholderPrototype() {
  return ResourceManager::Current()->LoadPrefab(std::string(Paths::UnitPrototypeDir) + "Placeholder");
}

std::vector<Ref<Prototype>> GetAllPrototypes(const Progress& onLoadProgress) {
  std::vector<std::string> paths = Paths::CharacterPrototypePaths(Paths::SearchOption::AllDirectories);
  std::ranges::copy(Paths::UnitPrototypesPaths(Paths::SearchOption::AllDirectories), std::back_inserter(paths));
  int index = 0;
  std::vector<Ref<Prototype>> prototypes;
  // The returned list isn't needed, because the callback picks out the prototypes as they load.
  Paths::LoadPrefabList(paths, [&](const Ref<Object>& prefab) {
    if (onLoadProgress) onLoadProgress(index, int(paths.size()), prefab ? prefab->Name : "");
    // Counts files that failed to load or have no Prototype too, so the progress stays in step
    // with the paths. With 10 files, the reported index runs from 0 to 9.
    index++;
    if (Ref<Prototype> prototype = prefab ? prefab->Get<Prototype>() : nullptr) prototypes.push_back(prototype);
  });
  return prototypes;
}

std::vector<Ref<Prototype>> FindProjectilePrototypes(const Progress& onLoadProgress) {
  std::vector<Ref<Prototype>> prototypes = GetAllPrototypes(onLoadProgress);
  std::erase_if(prototypes, [](const Ref<Prototype>& prototype) { return !prototype->Projectile; });
  return prototypes;
}

std::vector<Ref<Prototype>> FindPrototypesByCustomData(std::string_view key, std::string_view value,
                                                       const Progress& onLoadProgress) {
  std::vector<Ref<Prototype>> prototypes = GetAllPrototypes(onLoadProgress);
  std::erase_if(prototypes, [&](const Ref<Prototype>& prototype) {
    // Key and value must match in the same entry. Unlike GetCustomData, this also looks at later
    // entries with the same key.
    return std::ranges::none_of(prototype->CustomDatas,
                                [&](const auto& data) { return data.Key == key && data.Value == value; });
  });
  return prototypes;
}

}  // namespace PrototypeUtils

}  // namespace App::Vis
