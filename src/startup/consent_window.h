#pragma once

#include <functional>

#include "ui/button.h"
#include "ui/window.h"

namespace App::Ui {

// What "GDPRWindow" gets.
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

// Nothing goes to the server before the player has accepted the terms and the privacy policy.
class GDPRController final : public Lib::Ui::WindowController {
public:
  using WindowController::Init;
  void Init(const std::any& param) override;

private:
  void OnAgreeClick();

  GdprParams gdprParam;
};

}  // namespace App::Ui
