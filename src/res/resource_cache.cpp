/*
 * Maps names, usually template paths, to loaded templates. The overloads that load look in the map
 * first or before storing, and get missing templates through ResourceManager::Current(), which
 * therefore has to exist by then. Failed loads aren't stored, so a later call tries again.
 */
#include "res/resource_cache.h"

#include <algorithm>

#include "base/text.h"
#include "res/resource_manager.h"

namespace Lib::Res {

using Engine::Object;

Ref<Object> ResourceCache::Get(std::string_view name) const {
  const Ref<Object>* cached = templates.Find(name);
  return cached ? *cached : nullptr;
}

Ref<Object> ResourceCache::Cache(std::string_view prefabPath) {
  if (Ref<Object> cached = Get(prefabPath)) return cached;
  Ref<Object> loaded = ResourceManager::Current()->LoadPrefab(prefabPath);
  return loaded ? Cache(prefabPath, loaded) : nullptr;
}

Ref<Object> ResourceCache::Cache(std::string_view name, Ref<Object> original) { return templates.Set(name, original); }

Engine::Coroutine ResourceCache::CacheAsync(std::string prefabPath, std::function<void(Ref<Object>)> onFinished) {
  // The strings and the callback are copied because loading may finish in a later frame. `this`
  // isn't, so the cache has to outlive the coroutine.
  return ResourceManager::Current()->LoadPrefab(prefabPath, [=, this](const Ref<Object>& loaded) {
    if (!loaded) return;
    Ref<Object> cached = Get(prefabPath);  // Another request may have cached it in the meantime.
    if (!cached) cached = Cache(prefabPath, loaded);
    if (onFinished) onFinished(cached);
  });
}

bool ResourceCache::Clear(std::string_view name) {
  for (const auto& [cachedName, original] : templates) {
    // Passes a copy of the name, as `cachedName` belongs to the entry being removed, and returns
    // at once, because the loop can't continue after that.
    if (Extensions::EqualsIgnoreCase(cachedName, name)) return templates.Remove(std::string(cachedName));
  }
  return false;
}

void ResourceCache::ClearAll(const std::vector<std::string>& namesToKeep) {
  Lib::DbDictionary<std::string, Ref<Object>> remainingTemplates;
  for (const auto& [name, original] : templates) {
    // The part "units/" keeps "Prefabs/Units/Tank". An empty list keeps nothing.
    bool isKept = std::ranges::any_of(
        namesToKeep, [&](const std::string& part) { return Extensions::Contains(name, part, /*ignoreCase*/ true); });
    if (isKept) remainingTemplates.Set(name, original);
  }
  templates = std::move(remainingTemplates);
}

}  // namespace Lib::Res
