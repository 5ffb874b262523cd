#pragma once

#include <vector>

#include "base/ref.h"

// These functions keep crowded battles readable. Call them every frame. They don't affect the simulation.
namespace App::Vis {

class Visual;

// Makes overlapping units drift apart in depth until the rear unit's face is visible. `nearEdge` and `farEdge` are the
// Y coordinates of the lane's edges. The far edge is the higher one.
void SpreadInDepth(const std::vector<Ref<Visual>>& bodies, float nearEdge, float farEdge);

// Moves a health bar up if it would cover another one.
void SeparateHealthBars(const std::vector<Ref<Visual>>& bodies);

}  // namespace App::Vis
