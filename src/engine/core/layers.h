#pragma once

#include <span>
#include <string_view>

namespace Engine {

// The render layers, which determine which cameras see an object. A layer's number is its index in this list.
std::span<const std::string_view> LayerNames();
int LayerIndex(std::string_view name);  // Throws if there is no such layer.

}  // namespace Engine
