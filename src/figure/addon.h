#pragma once

#include "engine/core/component.h"

namespace App::Vis {

// An optional component of a body, such as a health bar. Look it up by class with Visual::GetAddon.
class Addon : public Engine::Component {};

}  // namespace App::Vis
