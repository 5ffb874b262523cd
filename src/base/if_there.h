#pragma once

#include <type_traits>
#include <utility>

#include "base/ref.h"

// What is asked for may come when nobody waits for it any more: then nothing happens. `then` takes what comes, or nothing.
//
//   AsyncFactory->LoadSprite(path, IfThere(this, [this](Ref<const Sprite> icon) { SetIcon(icon); }));
template <class Then>
class IfThere {
public:
  IfThere(const Tracked* asker, Then then) : asker(asker), then(std::move(then)) {}

  template <class... Given>
  void operator()(Given&&... given) const {
    if (asker.IsOver()) return;
    if constexpr (std::is_invocable_v<Then&, Given...>) then(std::forward<Given>(given)...);
    else then();
  }

private:
  Life asker;
  mutable Then then;
};
