#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/dictionary.h"
#include "framework/behaviour_god.h"
#include "res/poolable.h"

namespace Lib::Res {

// The pool for a single template. Contains all of its copies, free or in use, except those destroyed by other code.
class MicroPool {
public:
  MicroPool(Ref<Engine::Object> original, Ref<Engine::Object> container)
      : Name(original->Name), original(original), container(container) {}

  const std::string Name;  // The template's name.
  int MaxCount = -1;       // GetObject creates no more copies than this. -1 for no limit.
  int InitialCount = 0;    // Shrink keeps at least this many copies.

  int FreeCount();
  int TotalCount();

  // Returns a free copy, or a new one if none is free. Prefers a copy that is named `hint`, because it has already
  // shown the same content. Returns null if all copies are in use and MaxCount has been reached.
  Ref<Engine::Object> GetObject(std::string_view hint = {});
  void PoolInstances(int count);  // Creates free copies.
  void PoolExistingInstances(const std::vector<Ref<Engine::Object>>& instanceList);
  void Shrink();   // Destroys free copies, but keeps InitialCount copies in total.
  void Release();  // Destroys all copies, including those in use.

private:
  void RemoveDestroyed();
  Ref<PoolableGameObject> AddInstance(const Ref<Engine::Object>& instance);

  Ref<Engine::Object> original;
  Ref<Engine::Object> container;
  std::vector<Ref<PoolableGameObject>> instances;  // Oldest first.
};

// Contains a pool for each template that was passed to CreatePool. Copies of other templates aren't reused.
class ObjectPool final : public Core::BehaviourGod {
public:
  Ref<Engine::Object> PoolTransform;  // New pools use this object as the parent of their free copies.

  // Creates a pool for a template. Returns false if the template already has one. In that case, the first overload
  // changes the existing pool's maximum and fills it up to `initialCount` copies, and the second one adds the instances
  // to it.
  bool CreatePool(Ref<Engine::Object> original, int initialCount, int maxCount = -1);
  bool CreatePool(Ref<Engine::Object> original, const std::vector<Ref<Engine::Object>>& instances, int maxCount = -1);
  MicroPool* GetMicroPool(const Ref<Engine::Object>& original);  // Returns null if the template has no pool.

  void Shrink();
  bool Release(std::string_view poolName);  // Destroys the pool of the template with this name. Ignores case.
  void ReleaseAll(const std::vector<std::string>& poolsToKeep);

  // For monitoring memory usage.
  struct MicroPoolRec {
    std::string Name;
    int Free = 0;
    int Total = 0;
    int Max = 0;
    FIELDS(Name, Free, Total, Max)
  };
  std::vector<MicroPoolRec> Stats();

private:
  MicroPool& AddPool(const Ref<Engine::Object>& original, int initialCount, int maxCount);
  // Destroys all pools whose names satisfy `shouldRelease`. Returns false if there were none.
  bool ReleasePoolsIf(const std::function<bool(const std::string& name)>& shouldRelease);

  Lib::DbDictionary<int64_t, std::unique_ptr<MicroPool>> pools;  // By the template's ID.
};

}  // namespace Lib::Res
