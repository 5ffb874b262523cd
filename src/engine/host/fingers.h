#pragma once

#include <string>
#include <vector>

namespace Engine {

// Tries all that can be pressed on the screen as fingers do, who hit it anywhere: at its centre, around that, and on
// each part that one sees of it. Each line names a place that doesn't answer, and what takes the touch there. What lies
// behind a window is out of reach.
std::vector<std::string> FindDeadPlaces();

}  // namespace Engine
