#pragma once

#include <span>
#include <string_view>

namespace Engine {

// The render layers. An object's layer determines which cameras see it. A layer's number is its index in this list.
std::span<const std::string_view> LayerNames();
int LayerIndex(std::string_view name);  // Throws if there is no such layer.

}  // namespace Engine
