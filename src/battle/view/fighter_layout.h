#pragma once

#include <vector>

#include "base/ref.h"

namespace App::Vis {

class Visual;

// In the simulation, fighters that reach each other can have the same position. This function moves their visible
// bodies apart along the lane, so that players can see who fights whom: enemies face each other at arm's length, and
// units on the same side queue behind each other. Call it every frame.
void ArrangeFighters(const std::vector<Ref<Visual>>& bodies);

}  // namespace App::Vis
