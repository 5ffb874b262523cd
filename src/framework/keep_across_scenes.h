#pragma once

#include "engine/core/object.h"

namespace Kelvar {

// Keeps its object alive when the scene changes.
class KeepAcrossScenes final : public Engine::Component {
public:
  void Created() override { Owner()->Keep(); }
};

}  // namespace Kelvar
