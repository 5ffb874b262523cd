#pragma once

#include "engine/core/component.h"

namespace App::Vis {

// An optional component of a unit's body, such as its health bar. Visual::GetAddon finds it by its class.
class Addon : public Engine::Component {};

}  // namespace App::Vis
