#pragma once

#include "engine/core/object.h"

namespace Lib::Ui {

// Marks sprites that have to be hidden together with their window or section. Disabling the canvas doesn't hide them.
class SpriteRendererGroup final : public Engine::Component {
public:
  void Show(bool state) { Owner()->SetActive(state); }
};

}  // namespace Lib::Ui
