#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/core/component_class.h"

// Hints to show while the player waits, in named groups such as "Loading" for the loading screen.
class Hints final : public Engine::Component {
public:
  struct HintGroup {
    std::string Name;
    std::vector<std::string> HintIds;  // Text keys.
    FIELDS(Name, HintIds)
  };
  std::vector<HintGroup> HintGroups;
  FIELDS(HintGroups)

  // Returns the text keys of a group, or an empty list if there is no such group.
  const std::vector<std::string>& GetHints(std::string_view groupName) const {
    static const std::vector<std::string> noHints;
    for (const HintGroup& group : HintGroups) {
      if (group.Name == groupName) return group.HintIds;
    }
    return noHints;
  }
};
