#pragma once

namespace Engine {

// Returns smooth noise from 0 to 1, always the same value for the same position. Hills and valleys are about one unit
// wide.
float Noise(float x, float y);

}  // namespace Engine
