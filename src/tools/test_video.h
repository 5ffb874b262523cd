#pragma once

#include <functional>

#include "ui/button.h"
#include "ui/window.h"

namespace App::Ui {

// A placeholder for a video: an empty screen with a back button.
class TestVideoController final : public Lib::Ui::WindowController {
public:
  struct TestParam {
    std::function<void()> OnClose;
  };

  RequiredRef<Lib::Ui::Comp::CButton> BtnBack;
  FIELDS_WITH_BASE(WindowController, BtnBack)

  using WindowController::Init;
  void Init(const std::any& param) override;

private:
  void Close();
  TestParam params;
};

}  // namespace App::Ui
