#pragma once

#include <any>
#include <string_view>

#include "base/color.h"
#include "engine/core/object.h"

namespace Core {

// The common base of the game's scene components: screens, windows, unit views, managers. Whoever makes one from a
// template calls Init right after that, with or without something to show.
class BehaviourGod : public Engine::Component {
public:
  virtual void Init() {}
  virtual void Init([[maybe_unused]] const std::any& param) {}

  // Above this object, never on it.
  template <class T>
  Ref<T> FindParent() const {
    return Owner()->FindInParents<T>(Engine::From::Parent);
  }
  Ref<Engine::Object> FindParent(std::string_view name) const;

  void SetColor(Color color);  // Of all active sprites here and below.
};

}  // namespace Core
