#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/core/component_class.h"

// Texts to show while the player waits, in named groups: "Loading" on the loading screen.
class Hints final : public Engine::Component {
public:
  struct HintGroup {
    std::string Name;
    std::vector<std::string> HintIds;  // Text keys.
    FIELDS(Name, HintIds)
  };
  std::vector<HintGroup> HintGroups;
  FIELDS(HintGroups)

  const std::vector<std::string>& GetHints(std::string_view groupName) const {  // Empty when there is no such group.
    static const std::vector<std::string> none;
    for (const HintGroup& group : HintGroups) {
      if (group.Name == groupName) return group.HintIds;
    }
    return none;
  }
};
