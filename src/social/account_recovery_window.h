#pragma once

#include "engine/canvas/text_field.h"
#include "ui/button.h"
#include "ui/window.h"

namespace App::Ui {

// Restores an account on a new device, using its ID and secret recovery code.
class AccountRecoveryWindowController final : public Lib::Ui::WindowController {
public:
  RequiredRef<Engine::TextField> InputIdField;
  RequiredRef<Engine::TextField> InputTokenField;
  RequiredRef<Lib::Ui::Comp::CButton> BtnRecover;
  FIELDS_WITH_BASE(WindowController, InputIdField, InputTokenField, BtnRecover)

  void Created() override;
  using WindowController::Init;
  void Init(const std::any&) override { OnInputsChanged(""); }

private:
  void OnInputsChanged(const std::string&);
  void OnRecoverClick();
};

}  // namespace App::Ui
