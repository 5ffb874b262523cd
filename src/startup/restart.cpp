#include "startup/restart.h"

#include <algorithm>

#include "engine/core/world.h"
#include "startup/root.h"

namespace App {

using Engine::Object;

// Returns true if the object is preserved across a restart. Inactive objects always are. "ObjectPool" is only preserved
// until the other objects have been destroyed.
static bool IsPersistent(const Object& object) {
  static constexpr std::string_view PERSISTENT_OBJECTS[] = {
      "Restart",     "Root", "RestartCanvas", "RandomDeckSwitcher", "ObjectPool", "TestScenarioManager",
      "CheatEngine", "Game"};
  return !object.IsActive() || std::ranges::find(PERSISTENT_OBJECTS, object.Name) != std::end(PERSISTENT_OBJECTS);
}

void Restart::Created() {
  Engine::World& world = Engine::World::Current();
  if (Ref<Root> oldRoot = Root::Current()) {
    oldRoot->PostRestartAction();
    oldRoot->Owner()->DestroyNow();
  }
  for (const Ref<Object>& object : world.Roots()) {
    if (object && !IsPersistent(*object)) object->DestroyNow();
  }
  // Destroy the pool last, because objects that are destroyed may return their pooled children to it.
  if (Ref<Object> pool = world.Find("ObjectPool")) pool->DestroyNow();
  Destroy();
}

}  // namespace App
