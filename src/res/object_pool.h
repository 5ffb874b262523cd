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

// All pooled copies of one template, both those in use and the free ones. Forgets copies that other code has destroyed.
class MicroPool {
public:
  MicroPool(Ref<Engine::Object> original, Ref<Engine::Object> container)
      : Name(original->Name), original(original), container(container) {}

  const std::string Name;  // The template's name.
  int MaxCount = -1;       // GetObject creates no more copies than this. -1 means any number.
  int InitialCount = 0;    // Shrink keeps at least this many copies.

  int FreeCount();
  int TotalCount();

  // Returns a free copy, or a new one if none is free. Prefers a copy that is named `hint`, because it has already
  // shown the same content. Returns null if all copies are in use and there are already MaxCount.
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

// The pools of all templates for which CreatePool was called. Copies of other templates aren't reused.
class ObjectPool final : public Core::BehaviourGod {
public:
  Ref<Engine::Object> PoolTransform;  // Parent for the free copies of new pools.

  // Creates a pool for a template. Returns false if the template already has one. In this case, the first overload
  // updates that pool's maximum and fills it up, and the second one adds the instances to it.
  bool CreatePool(Ref<Engine::Object> original, int initialCount, int maxCount = -1);
  bool CreatePool(Ref<Engine::Object> original, const std::vector<Ref<Engine::Object>>& instances, int maxCount = -1);
  MicroPool* GetMicroPool(const Ref<Engine::Object>& original);  // Returns null if the template has no pool.

  void Shrink();
  bool Release(std::string_view poolName);  // Destroys the pool of the template with this name. Ignores case.
  void ReleaseAll(const std::vector<std::string>& poolsToKeep);

  // For monitoring the game's memory.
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
  // Destroys the pools for whose names `shouldRelease` returns true. Returns false if there were none.
  bool ReleasePoolsIf(const std::function<bool(const std::string& name)>& shouldRelease);

  Lib::DbDictionary<int64_t, std::unique_ptr<MicroPool>> pools;  // By the template's ID.
};

}  // namespace Lib::Res
