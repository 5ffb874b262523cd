#pragma once

#include "engine/core/component.h"

namespace App::Vis {

// An optional feature of a body, such as its health bar. Visual::GetAddon finds it by its class.
class Addon : public Engine::Component {};

}  // namespace App::Vis
