#pragma once

#include <functional>

#include "engine/canvas/image.h"
#include "ui/button.h"

namespace App::Ui {

// A league's picture that can be chosen from a list.
class ArenaCardController final : public Engine::Component {
public:
  Ref<Engine::Image> ArenaImg;
  Ref<Lib::Ui::Comp::CButton> Button;
  FIELDS(Required(ArenaImg), Required(Button))

  std::function<void(ArenaCardController&)> SelectAction;

  void Created() override {
    Button->Clicked.Add(this, [this] {
      if (SelectAction) SelectAction(*this);
    });
  }
};

}  // namespace App::Ui
