#pragma once

#include "engine/canvas/dropdown.h"
#include "ui/button.h"
#include "ui/window.h"

namespace App::Ui {

// Asks the leader why a member has to go. The clan is told.
class KickMemberController final : public Lib::Ui::WindowController {
public:
  Ref<Engine::Label> LblReason;
  Ref<Engine::Dropdown> ReasonDropdown;
  Ref<Lib::Ui::Comp::CButton> BtnConfirm;
  Ref<Lib::Ui::Comp::CButton> BtnCancel;
  FIELDS_AFTER(WindowController, Required(LblReason), Required(ReasonDropdown), Required(BtnConfirm),
               Required(BtnCancel))

  void Created() override;
  using WindowController::Init;
  void Init(const std::any& param) override;  // The member's key.

private:
  void Kick();
  std::string memberKey;
};

}  // namespace App::Ui
