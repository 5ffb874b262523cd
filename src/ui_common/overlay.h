#pragma once

#include "engine/core/object.h"

namespace App::Ui {

// Turns an object into an overlay that covers a page, for example with the details of a chest. The object fills its
// parent and is drawn on top. For a moment, rapid taps are ignored, because they were still meant for the page.
void MakeOverlay(Engine::Object& object);

}  // namespace App::Ui
