#pragma once

#include <vector>

#include "base/ref.h"

namespace App::Vis {

class Visual;

// In the battle, fighters who reach each other stand on one spot. Here their
// pictures step aside, on the lane only, so that one sees who fights whom: foes
// face each other at arm's length, friends wait behind each other. Called in
// every frame.
void ArrangeFighters(const std::vector<Ref<Visual>>& bodies);

}  // namespace App::Vis
