/*
 * Holds the fixed table of render layer names and finds a layer's number by searching it.
 */
#include "engine/core/layers.h"

#include <algorithm>
#include <string>

#include "base/error.h"

namespace Engine {

namespace {

// A name's position is its number, so inserting a name shifts the ones after it. LayerIndex("UI2")
// returns 4, for example.
constexpr std::string_view names[] = {"Default", "UI", "Ren2Tex", "Activity", "UI2", "UI_Top", "Disclaimer", "Restart",
                                      "Video", "Loading",
                                      // Battle scenery, behind and in front of the lane.
                                      "Bg0", "Bg1", "Bg2", "Bg3", "Bg4", "Bg5", "Fg0", "Fg1"};

}  // namespace

std::span<const std::string_view> LayerNames() { return names; }

int LayerIndex(std::string_view name) {
  auto found = std::ranges::find(names, name);
  if (found == std::end(names)) throw Error("there is no render layer \"" + std::string(name) + "\"");
  return int(found - names);
}

}  // namespace Engine
