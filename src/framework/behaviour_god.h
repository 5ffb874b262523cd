#pragma once

#include <any>
#include <string_view>

#include "base/color.h"
#include "engine/core/object.h"

namespace Core {

// Base class of many scene components, such as screens, windows, unit views and managers. Init isn't called
// automatically: if a component implements it, the code that creates the component has to call it.
class BehaviourGod : public Engine::Component {
public:
  virtual void Init() {}
  virtual void Init([[maybe_unused]] const std::any& param) {}

  // Searches all ancestors of the object, but not the object itself.
  template <class T>
  Ref<T> FindParent() const {
    return Owner()->FindInParents<T>(Engine::From::Parent);
  }
  Ref<Engine::Object> FindParent(std::string_view name) const;

  void SetColor(Color color);  // Sets the colour of all active sprites on this object and its descendants.
};

}  // namespace Core
