/*
 * Reuses copies of templates instead of creating new ones. ObjectPool finds a MicroPool by the
 * template's ID, and the MicroPool lists free copies together with those in use. Only a flag in
 * each copy tells them apart, so taking or returning a copy leaves the list unchanged. References
 * to destroyed copies become null but stay listed until RemoveDestroyed runs, so code that reads
 * the list has to call it first or check for null.
 */
#include "res/object_pool.h"

#include <algorithm>

#include "base/text.h"
#include "engine/core/templates.h"

namespace Lib::Res {

using Engine::Object;

// Removes destroyed copies from the list, as well as free copies that are about to be destroyed. Copies in use that are
// about to be destroyed stay in the list, because their owners may still return them to the pool.
void MicroPool::RemoveDestroyed() {
  std::erase_if(instances, [](const Ref<PoolableGameObject>& copy) {
    return !copy || (copy->FreeInPool() && copy->Owner()->IsDying());
  });
}

int MicroPool::TotalCount() {
  RemoveDestroyed();
  return int(instances.size());
}

int MicroPool::FreeCount() {
  RemoveDestroyed();
  return int(std::ranges::count_if(instances, [](const auto& copy) { return copy->FreeInPool(); }));
}

// Leaves the copy marked as in use, which suits GetObject. Callers that want a free copy have to
// call SetFreeInPool(true) afterwards, and that call needs the container set here.
Ref<PoolableGameObject> MicroPool::AddInstance(const Ref<Object>& instance) {
  Ref<PoolableGameObject> poolable = instance->Get<PoolableGameObject>();
  if (!poolable) throw Error("\"" + instance->Name + "\" can't be pooled: it has no PoolableGameObject");
  poolable->UsingPoolSystem = true;
  poolable->ContainerTransform = container;
  // The container and its children survive scene changes. Without a container, the copy itself has to survive them.
  if (!container) instance->Keep();
  return instances.emplace_back(poolable);
}

// Returns the first free copy with the name `hint`, or any free copy if there is none.
static Ref<PoolableGameObject> FindFreeCopy(const std::vector<Ref<PoolableGameObject>>& copies, std::string_view hint) {
  Ref<PoolableGameObject> firstFreeCopy;
  for (const Ref<PoolableGameObject>& copy : copies) {
    if (!copy->FreeInPool()) continue;
    if (hint.empty() || copy->Owner()->Name == hint) return copy;
    if (!firstFreeCopy) firstFreeCopy = copy;
  }
  return firstFreeCopy;
}

Ref<Object> MicroPool::GetObject(std::string_view hint) {
  // Keeps null references away from FindFreeCopy, and makes room below MaxCount for copies that
  // were destroyed elsewhere.
  RemoveDestroyed();
  Ref<PoolableGameObject> freeCopy = FindFreeCopy(instances, hint);
  if (freeCopy) {
    freeCopy->SetFreeInPool(false);
    return freeCopy->Owner();
  }
  bool hasLimit = MaxCount != -1;
  // Copies in use count as well: with a MaxCount of 3 and three copies in use, the fourth request
  // gets null.
  if (hasLimit && int(instances.size()) >= MaxCount) return nullptr;
  return AddInstance(Engine::Instantiate(original))->Owner();
}

void MicroPool::PoolInstances(int count) {
  for (int i = 0; i < count; i++) AddInstance(Engine::Instantiate(original))->SetFreeInPool(true);
}

void MicroPool::PoolExistingInstances(const std::vector<Ref<Object>>& instanceList) {
  for (const Ref<Object>& instance : instanceList) AddInstance(instance)->SetFreeInPool(true);
}

void MicroPool::Shrink() {
  // With 8 copies, 2 of them free, and an InitialCount of 5, the surplus is 3, but only the 2 free
  // copies are destroyed and 6 remain. TotalCount also removes the null references, which the loop
  // below relies on.
  int surplus = TotalCount() - InitialCount;
  std::erase_if(instances, [&](const Ref<PoolableGameObject>& copy) {
    if (surplus <= 0 || !copy->FreeInPool()) return false;
    surplus--;
    // Calls the object's own Destroy, because PoolableGameObject::Destroy does nothing for a free
    // copy in a pool.
    copy->Owner()->Destroy();
    return true;
  });
}

void MicroPool::Release() {
  for (const Ref<PoolableGameObject>& copy : instances) {
    if (copy) copy->Owner()->Destroy();
  }
  instances.clear();
}

MicroPool* ObjectPool::GetMicroPool(const Ref<Object>& original) {
  // The returned pointer is valid until this template's pool is released. Adding or removing other
  // pools doesn't move the MicroPool, because it is held by a unique_ptr.
  std::unique_ptr<MicroPool>* pool = original ? pools.Find(original->Id) : nullptr;
  return pool ? pool->get() : nullptr;
}

bool ObjectPool::CreatePool(Ref<Object> original, int initialCount, int maxCount) {
  if (MicroPool* existingPool = GetMicroPool(original)) {
    existingPool->MaxCount = maxCount;
    existingPool->Shrink();
    existingPool->PoolInstances(initialCount - existingPool->TotalCount());  // Creates none if there are enough.
    return false;
  }
  MicroPool& pool = AddPool(original, initialCount, maxCount);
  pool.PoolInstances(initialCount);
  return true;
}

bool ObjectPool::CreatePool(Ref<Object> original, const std::vector<Ref<Object>>& instances, int maxCount) {
  MicroPool* existingPool = GetMicroPool(original);
  // `maxCount` applies only to a new pool; an existing one keeps its limit. A new pool's
  // InitialCount is the number of instances passed in, so Shrink won't go below it.
  MicroPool& pool = existingPool ? *existingPool : AddPool(original, int(instances.size()), maxCount);
  pool.PoolExistingInstances(instances);
  return !existingPool;
}

MicroPool& ObjectPool::AddPool(const Ref<Object>& original, int initialCount, int maxCount) {
  auto pool = std::make_unique<MicroPool>(original, PoolTransform);
  pool->InitialCount = initialCount;
  pool->MaxCount = maxCount;
  return *pools.Set(original->Id, std::move(pool));
}

void ObjectPool::Shrink() {
  for (auto& [id, pool] : pools) pool->Shrink();
}

bool ObjectPool::Release(std::string_view poolName) {
  return ReleasePoolsIf([&](const std::string& name) { return Extensions::EqualsIgnoreCase(name, poolName); });
}

void ObjectPool::ReleaseAll(const std::vector<std::string>& poolsToKeep) {
  ReleasePoolsIf([&](const std::string& name) {
    // An empty list keeps nothing, since `none_of` is true for it.
    return std::ranges::none_of(
        poolsToKeep, [&](const std::string& keptName) { return Extensions::EqualsIgnoreCase(name, keptName); });
  });
}

bool ObjectPool::ReleasePoolsIf(const std::function<bool(const std::string& name)>& shouldRelease) {
  // The IDs are collected first, because removing entries would disturb the loop over `pools`.
  // Pools are keyed by ID, so several can share a name, and all that match are released.
  std::vector<int64_t> releasedIds;
  for (auto& [id, pool] : pools) {
    if (!shouldRelease(pool->Name)) continue;
    // Must happen before the pool is removed: MicroPool has no destructor that destroys its
    // copies.
    pool->Release();
    releasedIds.push_back(id);
  }
  for (int64_t id : releasedIds) pools.Remove(id);
  return !releasedIds.empty();
}

std::vector<ObjectPool::MicroPoolRec> ObjectPool::Stats() {
  std::vector<MicroPoolRec> stats;
  for (auto& [id, pool] : pools) stats.push_back({pool->Name, pool->FreeCount(), pool->TotalCount(), pool->MaxCount});
  return stats;
}

}  // namespace Lib::Res
