#pragma once

#include <string>

#include "ui/ui_config.h"

namespace Lib::Ui {

// One section of the lobby: cards, shop, arena.
class MainFrameMiddleController : public Controller {
public:
};

class MainFrameButton : public Engine::Component {
public:
};

// The lobby's frame: a bar of buttons, and above it the section that was chosen.
class MainFrameController : public Controller {
public:
  Ref<Ui::Component> View;
  Ref<Engine::Object> MiddlePanel;  // Where sections lie.
  FIELDS(View, MiddlePanel)

  virtual void SetButtonActive([[maybe_unused]] const std::string& buttonId) {}  // As if it was pressed.
  virtual void DeselectButtons() {}
  virtual void ShowMiddleContent([[maybe_unused]] bool show) {}  // Not drawn while a window fills the screen.
};

}  // namespace Lib::Ui
