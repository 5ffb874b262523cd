#pragma once

#include <vector>

#include "base/ref.h"

// These functions keep crowded battles readable. Call them in every frame. They don't affect the simulation.
namespace App::Vis {

class Visual;

// Lets units that cover each other drift apart between the near and the far edge of the lane, until the face of the one
// further back can be seen. `nearEdge` and `farEdge` are Y coordinates; the far edge is the higher one.
void SpreadInDepth(const std::vector<Ref<Visual>>& bodies, float nearEdge, float farEdge);

// Moves health bars up that would cover another one.
void SeparateHealthBars(const std::vector<Ref<Visual>>& bodies);

}  // namespace App::Vis
