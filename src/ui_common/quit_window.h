#pragma once

#include "ui/button.h"
#include "ui/window.h"

namespace App::Ui {

void LeaveGame();  // Moves the game to the background on Android, and ends it on other systems.

// Asks whether the player really wants to leave the game.
class QuitController final : public Lib::Ui::WindowController {
public:
  RequiredRef<Lib::Ui::Comp::CButton> BtnOK;
  RequiredRef<Lib::Ui::Comp::CButton> BtnCancel;
  FIELDS_WITH_BASE(WindowController, BtnOK, BtnCancel)
  void Created() override;

private:
  void QuitApplication();
  void Cancel();
};

}  // namespace App::Ui
