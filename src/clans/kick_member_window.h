#pragma once

#include "engine/canvas/dropdown.h"
#include "ui/button.h"
#include "ui/window.h"

namespace App::Ui {

// Asks the leader why a member has to go. The clan is told.
class KickMemberController final : public Lib::Ui::WindowController {
public:
  Must<Engine::Label> LblName;
  Must<Engine::Dropdown> ReasonDropdown;
  Must<Lib::Ui::Comp::CButton> BtnConfirm;
  Must<Lib::Ui::Comp::CButton> BtnCancel;
  FIELDS_AFTER(WindowController, LblName, ReasonDropdown, BtnConfirm, BtnCancel)

  void Created() override;
  using WindowController::Init;
  void Init(const std::any& param) override;  // The member, a UserInfo.

private:
  void Kick();
  std::string memberKey;
};

}  // namespace App::Ui
