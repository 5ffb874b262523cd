#include "engine/core/layers.h"

#include <algorithm>
#include <string>

#include "base/error.h"

namespace Engine {

namespace {

constexpr std::string_view names[] = {"Default", "UI",         "Ren2Tex", "Activity", "UI2",
                                      "UI_Top",  "Disclaimer", "Restart", "Video",    "Loading"};

}  // namespace

std::span<const std::string_view> LayerNames() { return names; }

int LayerNamed(std::string_view name) {
  auto found = std::ranges::find(names, name);
  if (found == std::end(names)) throw Error("there is no render layer \"" + std::string(name) + "\"");
  return static_cast<int>(found - names);
}

}  // namespace Engine
