#pragma once

#include <vector>

#include "engine/core/object.h"

namespace Engine {

// Copies trees of objects with the present values of their templates' fields. References within what is copied lead
// to the copies. The copies hang nowhere yet, and none of their hooks has run.
class TreeCopy {
public:
  explicit TreeCopy(const std::vector<Object*>& originals);
  std::vector<Object*> Copies;

private:
  struct Pair {
    Component* from;
    Component* to;
  };
  Object* Copy(Object& from, Object* parent);
  static void Forget(Object& original);
  std::vector<Pair> components;
};

}  // namespace Engine
