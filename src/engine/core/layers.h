#pragma once

#include <span>
#include <string_view>

namespace Engine {

// The render layers: which cameras see an object. Their numbers are the places in this list.
std::span<const std::string_view> LayerNames();
int LayerIndex(std::string_view name);  // An error for a name that isn't one.

}  // namespace Engine
