#pragma once

#include <type_traits>
#include <utility>

#include "base/ref.h"

// Wraps a callback so that it does nothing if its owner has been destroyed. Use it for results that may arrive after
// the screen that requested them has been closed. `callback` can take the result or no arguments.
//
//   AsyncFactory->LoadSprite(path, IfAlive(this, [this](Ref<const Sprite> icon) { SetIcon(icon); }));
template <class Callback>
class IfAlive {
public:
  IfAlive(const Tracked* owner, Callback callback) : owner(owner), callback(std::move(callback)) {}

  template <class... Arguments>
  void operator()(Arguments&&... arguments) const {
    if (owner.IsOver()) return;
    if constexpr (std::is_invocable_v<Callback&, Arguments...>) callback(std::forward<Arguments>(arguments)...);
    else callback();
  }

private:
  LifetimeToken owner;
  mutable Callback callback;
};
