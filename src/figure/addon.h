#pragma once

#include "engine/core/component.h"

namespace App::Vis {

// One more thing about a body: its health bar, the tail of an arrow. The body finds it by its class.
class Addon : public Engine::Component {};

}  // namespace App::Vis
