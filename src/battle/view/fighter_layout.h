#pragma once

#include <vector>

#include "base/ref.h"

namespace App::Vis {

class Visual;

// Moves the fighters' bodies apart along the lane, because fighters that meet can have the same position in the
// simulation. This lets players see who is fighting whom: enemies face each other at arm's length, and units on the
// same side queue behind each other. Call this every frame.
void ArrangeFighters(const std::vector<Ref<Visual>>& bodies);

}  // namespace App::Vis
