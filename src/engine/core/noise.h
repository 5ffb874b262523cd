#pragma once

namespace Engine {

// Returns smooth, deterministic noise from 0 to 1. Hills and valleys are about one unit wide.
float Noise(float x, float y);

}  // namespace Engine
