#pragma once

#include <string_view>

#include "base/ref.h"
#include "base/text.h"

namespace App {

// Runs links into the game, such as "vyx://openshop", wherever they come from: a message, an event, the web. It knows none
// yet, and what it doesn't know does nothing.
class AppDeepLinker : public Tracked {
public:
  bool LinkTo(std::string_view link) const { return Extensions::SameInAnyCase(link.substr(0, 6), "vyx://"); }  // False: it leads out of the game.
};

}  // namespace App
