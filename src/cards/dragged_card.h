#pragma once

#include "cards/card_controller.h"

namespace App::Ui {

// Animates a card while it is being dragged: it grows, tilts as it moves, and leaves a trail of light. Remove the
// component when the drag ends.
class DraggedCard final : public Engine::Component {
public:
  void Created() override;
  void Frame() override;
  void Destroyed() override;

private:
  Ref<Engine::Object> face;
  Ref<Engine::Object> trail;
  float lastX = 0;
};

}  // namespace App::Ui
