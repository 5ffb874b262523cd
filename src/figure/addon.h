#pragma once

#include "engine/core/component.h"

namespace App::Vis {

// An optional component of a body, such as a health bar. Visual::GetAddon finds it by its class.
class Addon : public Engine::Component {};

}  // namespace App::Vis
