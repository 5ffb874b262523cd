#pragma once

#include <functional>

#include "ui/button.h"
#include "ui/window.h"

namespace App::Ui {

// The parameter of "GDPRWindow".
struct GdprParams {
  std::function<void()> OnAgree;
};

class GDPRView final : public Lib::Ui::Window {
public:
  using Button = Ref<Lib::Ui::Comp::CButton>;
  Button BtnAgree;
  Button BtnQuit;
  Button BtnTerms;
  Button BtnPrivacy;
  FIELDS_WITH_BASE(Window, BtnAgree, BtnQuit, BtnTerms, BtnPrivacy)
};

// Asks the player to accept the terms and the privacy policy. Nothing is sent to the server until the player has agreed
// for the first time. The lobby asks again if the terms have changed since the player last agreed.
class GDPRController final : public Lib::Ui::WindowController {
public:
  using WindowController::Init;
  void Init(const std::any& param) override;

private:
  void OnAgreeClick();

  GdprParams gdprParam;
};

}  // namespace App::Ui
