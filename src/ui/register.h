#pragma once

#include "engine/core/world.h"

namespace Lib::Ui {

void RegisterUi(Engine::World& world);  // Every button of a template is a CButton from then on.

}  // namespace Lib::Ui
