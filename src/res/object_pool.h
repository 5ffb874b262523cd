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

// All copies of one template, in use or waiting. Those that somebody else destroyed no longer count.
class MicroPool {
public:
  MicroPool(Ref<Engine::Object> original, Ref<Engine::Object> container)
      : Name(original->Name), original(original), container(container) {}

  const std::string Name;  // The template's.
  int MaxCount = -1;       // As many copies may there be; -1 is any number.
  int InitialCount = 0;    // As many stay when it shrinks.

  int FreeCount();
  int TotalCount();

  // One that waits, best the one with this name: it showed the same before. None when all are taken and there may be
  // no more.
  Ref<Engine::Object> GetObject(std::string_view hint = {});
  void PoolInstances(int count);
  void PoolExistingInstances(const std::vector<Ref<Engine::Object>>& instanceList);
  void Shrink();
  void Release();  // Destroys all of them, also those in use.

private:
  void RemoveDestroyed();
  Ref<PoolableGameObject> AddInstance(const Ref<Engine::Object>& instance);

  Ref<Engine::Object> original;
  Ref<Engine::Object> container;
  std::vector<Ref<PoolableGameObject>> instances;  // The oldest first.
};

// The pools of all templates that somebody asked to have pooled. Copies of other templates come and go.
class ObjectPool final : public Core::BehaviourGod {
public:
  Ref<Engine::Object> PoolTransform;  // Where the copies of new pools wait.

  // False when the template had a pool already: that one gets the new maximum, and is filled up.
  bool CreatePool(Ref<Engine::Object> original, int initialCount, int maxCount = -1);
  bool CreatePool(Ref<Engine::Object> original, const std::vector<Ref<Engine::Object>>& instances, int maxCount = -1);
  MicroPool* GetMicroPool(const Ref<Engine::Object>& original);  // None for a template without.

  void Shrink();
  bool Release(std::string_view poolName);  // The template's name, in any letter case.
  void ReleaseAll(const std::vector<std::string>& except);

  // For whoever watches over the game's memory.
  struct MicroPoolRec {
    std::string Name;
    int Free = 0;
    int Total = 0;
    int Max = 0;
    FIELDS(Name, Free, Total, Max)
  };
  std::vector<MicroPoolRec> Stats();

private:
  MicroPool& Add(const Ref<Engine::Object>& original, int initialCount, int maxCount);
  bool ReleaseWhere(const std::function<bool(const std::string& name)>& test);

  Lib::DbDictionary<int64_t, std::unique_ptr<MicroPool>> pools;  // By the template's id.
};

}  // namespace Lib::Res
