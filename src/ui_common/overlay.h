#pragma once

#include "engine/core/object.h"

namespace App::Ui {

// Turns an object into an overlay that covers a page, such as the details of a chest. It fills its parent and is drawn
// on top. Rapid taps are ignored briefly after it opens, because they were probably meant for the page underneath.
void MakeOverlay(Engine::Object& object);

}  // namespace App::Ui
