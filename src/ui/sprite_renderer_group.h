#pragma once

#include "engine/core/object.h"

namespace Lib::Ui {

// Marks sprites in a window that no canvas hides: they go with the window when it is hidden.
class SpriteRendererGroup final : public Engine::Component {
public:
  void Show(bool state) { Owner()->SetActive(state); }
};

}  // namespace Lib::Ui
