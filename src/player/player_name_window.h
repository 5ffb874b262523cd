#pragma once

#include <string>
#include <string_view>

#include "engine/canvas/text_field.h"
#include "ui/button.h"
#include "ui/window.h"

namespace App::Ui {

// Asks the player for a name. Closes when the server has accepted it.
class PlayerNameWindowController final : public Lib::Ui::WindowController {
public:
  RequiredRef<Engine::TextField> InputNameField;
  RequiredRef<Lib::Ui::Comp::CButton> BtnContinue;
  RequiredRef<Lib::Ui::Comp::CButton> BtnClose;
  FIELDS_WITH_BASE(WindowController, InputNameField, BtnContinue, BtnClose)

  void Created() override;
  using WindowController::Init;
  void Init(const std::any& param) override;

  // A valid name has 2 to 20 letters, digits or "_", begins with a letter, and isn't the current one.
  bool ValidateName(std::string_view name) const;

private:
  void OnValueChanged(const std::string& name);
  void OnEndEdit(const std::string& name);
  void OnContinueClick();
};

}  // namespace App::Ui
