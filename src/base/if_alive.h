#pragma once

#include <type_traits>
#include <utility>

#include "base/ref.h"

// Wraps a callback so that it does nothing if its owner has been destroyed. Use it for results that may arrive after
// the screen that requested them has been closed. `then` can take the result or no arguments.
//
//   AsyncFactory->LoadSprite(path, IfAlive(this, [this](Ref<const Sprite> icon) { SetIcon(icon); }));
template <class Then>
class IfAlive {
public:
  IfAlive(const Tracked* owner, Then then) : owner(owner), callback(std::move(then)) {}

  template <class... Arguments>
  void operator()(Arguments&&... arguments) const {
    if (owner.IsOver()) return;
    if constexpr (std::is_invocable_v<Then&, Arguments...>) callback(std::forward<Arguments>(arguments)...);
    else callback();
  }

private:
  LifetimeToken owner;
  mutable Then callback;
};
