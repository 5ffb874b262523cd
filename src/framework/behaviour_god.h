#pragma once

#include <any>
#include <string_view>

#include "base/color.h"
#include "engine/core/object.h"

namespace Core {

// The common base class of the game's scene components: screens, windows, unit views, managers. Code that creates one
// from a template calls Init right afterwards, with or without a parameter.
class BehaviourGod : public Engine::Component {
public:
  virtual void Init() {}
  virtual void Init([[maybe_unused]] const std::any& param) {}

  // Searches the object's parents, but not the object itself.
  template <class T>
  Ref<T> FindParent() const {
    return Owner()->FindInParents<T>(Engine::From::Parent);
  }
  Ref<Engine::Object> FindParent(std::string_view name) const;

  void SetColor(Color color);  // Colours all active sprites on this object and below.
};

}  // namespace Core
