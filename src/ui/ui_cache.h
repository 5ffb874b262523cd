#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/asset.h"
#include "engine/core/coroutine.h"
#include "engine/core/object.h"

namespace Lib::Ui {

// What the lobby shows most often, in the order in which it is made ready. Each folder of screens has a list of its own
// in content/Data/UiCache.
class UiCacheList final : public Engine::Asset {
public:
  struct Step {
    std::string Template;
    int InitialCount = 0;  // Of its pool; none is made for 0.
    int MaxCount = -1;
    std::string Section;              // A section of the lobby's frame, loaded under this name.
    std::optional<bool> RandomDecks;  // Only with, or without, the game's random decks.
    FIELDS(Required(Template), InitialCount, MaxCount, Section, RandomDecks)
  };
  std::vector<Step> Steps;
  FIELDS(Steps)
};

// Makes it ready after the boot, so that the first visit of a screen is as quick as the second.
class KvUiCache final : public Engine::Component {
public:
  std::string Lists = "Data/UiCache/";
  std::string LockedSection;   // One that the player can't visit yet: it isn't made.
  double FrameBudget = 0.006;  // So long it works in each frame, and for one step at least.
  bool Finished = false;
  double Seconds = 0;  // How long it took.

  Engine::Coroutine Cache(std::function<void()> loadTick);
};

}  // namespace Lib::Ui
