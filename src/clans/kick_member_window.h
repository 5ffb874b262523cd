#pragma once

#include "engine/canvas/dropdown.h"
#include "ui/button.h"
#include "ui/window.h"

namespace App::Ui {

// Asks the clan leader why a member should be removed. The reason is announced in the chat.
class KickMemberController final : public Lib::Ui::WindowController {
public:
  RequiredRef<Engine::Label> LblName;
  RequiredRef<Engine::Dropdown> ReasonDropdown;
  RequiredRef<Lib::Ui::Comp::CButton> BtnConfirm;
  RequiredRef<Lib::Ui::Comp::CButton> BtnCancel;
  FIELDS_WITH_BASE(WindowController, LblName, ReasonDropdown, BtnConfirm, BtnCancel)

  void Created() override;
  using WindowController::Init;
  void Init(const std::any& param) override;  // Expects the member's UserInfo.

private:
  void Kick();
  std::string memberKey;
};

}  // namespace App::Ui
