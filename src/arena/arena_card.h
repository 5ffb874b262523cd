#pragma once

#include <functional>

#include "engine/canvas/image.h"
#include "ui/button.h"

namespace App::Ui {

// A tile that shows an arena league. Tapping it calls SelectAction.
class ArenaCardController final : public Engine::Component {
public:
  RequiredRef<Engine::Image> ArenaImg;
  RequiredRef<Lib::Ui::Comp::CButton> Button;
  FIELDS(ArenaImg, Button)

  std::function<void(ArenaCardController&)> SelectAction;

  void Created() override {
    Button->Clicked.Add(this, [this] {
      if (SelectAction) SelectAction(*this);
    });
  }
};

}  // namespace App::Ui
