#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/asset.h"
#include "engine/core/coroutine.h"
#include "engine/core/object.h"

namespace Lib::Ui {

// Lists the templates that the lobby needs most often, in the order they are preloaded. Each list in
// content/Data/UiCache covers the screens of one source folder.
class UiCacheList final : public Engine::Asset {
public:
  struct Step {
    std::string Template;
    int InitialCount = 0;  // Initial size of the template's object pool. If 0, no pool is created.
    int MaxCount = -1;
    std::string Section;  // If set, the template is a lobby section and is loaded under this name.
    // If set, the step is only executed if the game's random decks are enabled (true) or disabled (false).
    std::optional<bool> RandomDecks;
    FIELDS(Required(Template), InitialCount, MaxCount, Section, RandomDecks)
  };
  std::vector<Step> Steps;
  FIELDS(Steps)
};

// Preloads the listed templates at the end of startup, so that screens open as fast the first time as they do later.
class KvUiCache final : public Engine::Component {
public:
  std::string Lists = "Data/UiCache/";
  std::string LockedSection;   // A section that the player can't visit yet. Only its template is preloaded.
  double FrameBudget = 0.006;  // Seconds of work per frame. At least one step is done every frame.
  bool Finished = false;
  double Seconds = 0;  // How long the preloading took.

  Engine::Coroutine Cache(std::function<void()> loadTick);
};

}  // namespace Lib::Ui
