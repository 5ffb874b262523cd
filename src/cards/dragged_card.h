#pragma once

#include "cards/card_controller.h"

namespace App::Ui {

// A card that a finger carries: it grows, leans the way it moves and leaves a band of light. It is on the card for just
// that long.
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
