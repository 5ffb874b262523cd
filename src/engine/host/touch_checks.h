#pragma once

#include <functional>
#include <string>
#include <vector>

#include "base/vector.h"

namespace Engine {

// Tries all that can be pressed on the screen as fingers do, who hit it anywhere: at its centre, around that, and on
// each part that one sees of it. Each line names a place that doesn't answer, and what takes the touch there. What lies
// behind a window is out of reach.
std::vector<std::string> FindDeadTouchAreas();

// Swipes over each list within reach, lays a finger on it while it rolls on, and puts it back. Each line names one that
// didn't go as far as the finger, or didn't stand below it.
std::vector<std::string> FindStuckLists(const std::function<void(Vector2 from, Vector2 to)>& swipe,
                                        const std::function<void()>& nextFrame);

}  // namespace Engine
