#pragma once

#include "engine/core/object.h"

namespace App::Ui {

// For what isn't a window and lies over a page until it is closed: it fills what it stands in, above all else there, and
// nobody's hasty taps reach it.
void MakeOverlay(Engine::Object& object);

}  // namespace App::Ui
