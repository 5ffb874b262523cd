#pragma once

#include "engine/core/object.h"

namespace App::Ui {

// Turns an object, such as a panel with a chest's details, into an overlay that covers a page. The overlay fills its
// parent and is drawn on top. Rapid taps are ignored briefly after it opens, because they were probably meant for the
// page underneath.
void MakeOverlay(Engine::Object& object);

}  // namespace App::Ui
