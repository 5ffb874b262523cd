#pragma once

#include "engine/core/component.h"

namespace Lib::Ui {
class WindowController;
}

namespace App::Ui {

// A window that waits for the one before it to go can't be closed yet. This one goes as soon as it has come.
void CloseOnceSeen(Lib::Ui::WindowController& window);

// Makes a button close the window on which it lies.
class ClosesWindow final : public Engine::Component {
public:
  void Created() override;

private:
  void Close();
};

}  // namespace App::Ui
