#pragma once

namespace Engine {

// Smooth chance: always the same value at the same place, from 0 to 1, one hill or valley for each unit.
float Noise(float x, float y);

}  // namespace Engine
