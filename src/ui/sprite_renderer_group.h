#pragma once

#include "engine/core/object.h"

namespace Lib::Ui {

// Marks sprites that no canvas hides: they go with their window or section when that is hidden.
class SpriteRendererGroup final : public Engine::Component {
public:
  void Show(bool state) { Owner()->SetActive(state); }
};

}  // namespace Lib::Ui
