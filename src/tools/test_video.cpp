#include "tools/test_video.h"

#include "ui/ui_manager.h"

namespace App::Ui {

void TestVideoController::Init(const std::any& param) {
  const auto* testParam = std::any_cast<TestParam>(&param);
  params = testParam ? *testParam : TestParam();
  BtnBack->BackKeyClick = true;
  BtnBack->Clicked.Add<&TestVideoController::Close>(this);
}

void TestVideoController::Close() {
  auto onClose = std::exchange(params.OnClose, nullptr);  // Called only once, even if the player taps repeatedly.
  Context->WindowManager->CloseWindow(Name());
  if (onClose) onClose();
}

}  // namespace App::Ui
