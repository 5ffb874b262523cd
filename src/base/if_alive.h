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
  IfAlive(const Tracked* asker, Then then) : owner(asker), callback(std::move(then)) {}

  template <class... Given>
  void operator()(Given&&... given) const {
    if (owner.IsOver()) return;
    if constexpr (std::is_invocable_v<Then&, Given...>) callback(std::forward<Given>(given)...);
    else callback();
  }

private:
  LifetimeToken owner;
  mutable Then callback;
};
