#pragma once

#include <type_traits>
#include <utility>

#include "base/ref.h"

// What is asked for may come when nobody waits for it any more: then nothing happens. `then` takes what comes, or nothing.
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
