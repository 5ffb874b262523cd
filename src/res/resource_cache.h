#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "base/dictionary.h"
#include "engine/core/coroutine.h"
#include "engine/core/object.h"

namespace Lib::Res {

// Templates by name, so that what is needed in the midst of play is there already. Battles also keep templates in it
// under names of their own.
class ResourceCache {
public:
  Ref<Engine::Object> Get(std::string_view name) const;  // None when it wasn't cached.

  Ref<Engine::Object> Cache(std::string_view prefabPath);  // Loads what isn't there yet.
  Ref<Engine::Object> Cache(std::string_view name, Ref<Engine::Object> original);
  // Silent when there is none.
  Engine::Coroutine CacheAsync(std::string prefabPath, std::function<void(Ref<Engine::Object>)> onFinished = {});

  bool Clear(std::string_view name);                         // In any letter case.
  void ClearAll(const std::vector<std::string>& keep = {});  // But for names in which one of these occurs.

private:
  Lib::DbDictionary<std::string, Ref<Engine::Object>> templates;
};

}  // namespace Lib::Res
