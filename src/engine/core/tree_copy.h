#pragma once

#include <vector>

#include "engine/core/object.h"

namespace Engine {

// Copies object trees, including the current values of their components' fields. References within the trees are
// redirected to the copies. The copies aren't part of the scene yet, and none of their hooks has run.
class TreeCopy {
public:
  explicit TreeCopy(const std::vector<Object*>& originals);
  std::vector<Object*> Copies;

private:
  struct ComponentCopy {
    Component* original;
    Component* copy;
  };
  Object* Copy(Object& original, Object* parent);
  static void ResetCopyPointers(Object& original);
  std::vector<ComponentCopy> components;
};

}  // namespace Engine
