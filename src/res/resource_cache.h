#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "base/dictionary.h"
#include "engine/core/coroutine.h"
#include "engine/core/object.h"

namespace Lib::Res {

// Keeps templates in memory, so that nothing has to be loaded during gameplay. If a template doesn't exist, battles
// cache a placeholder under its path.
class ResourceCache {
public:
  Ref<Engine::Object> Get(std::string_view name) const;  // Returns null if the template isn't cached.

  Ref<Engine::Object> Cache(std::string_view prefabPath);  // Loads the template if it isn't cached yet.
  Ref<Engine::Object> Cache(std::string_view name, Ref<Engine::Object> original);
  // Loads and caches a template, in a later frame if necessary. If the template doesn't exist, `onFinished` isn't
  // called.
  Engine::Coroutine CacheAsync(std::string prefabPath, std::function<void(Ref<Engine::Object>)> onFinished = {});

  bool Clear(std::string_view name);  // Removes a template from the cache. Ignores case.
  // Removes all templates except those whose names contain one of the strings in `namesToKeep`, ignoring case.
  void ClearAll(const std::vector<std::string>& namesToKeep = {});

private:
  Lib::DbDictionary<std::string, Ref<Engine::Object>> templates;
};

}  // namespace Lib::Res
