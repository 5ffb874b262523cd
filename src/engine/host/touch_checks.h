#pragma once

#include <functional>
#include <string>
#include <vector>

#include "base/vector.h"

namespace Engine {

// Checks whether the buttons and toggles on the screen can be pressed where players touch them: at the centre, around
// it, and on each visible part. A touch just below a button must not reach the background. Returns a line for each
// point that doesn't work, with the object that receives the touch. Skips buttons that are covered by another window.
std::vector<std::string> FindDeadTouchAreas();

// Swipes each list that can be touched, presses on it while it is still moving, and scrolls back. Returns a line for
// each list that didn't follow the finger or didn't stop when it was pressed.
std::vector<std::string> FindStuckLists(const std::function<void(Vector2 from, Vector2 to)>& swipe,
                                        const std::function<void()>& nextFrame);

}  // namespace Engine
