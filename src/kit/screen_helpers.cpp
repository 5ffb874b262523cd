#include "kit/screen_helpers.h"

#include "engine/canvas/rectangle.h"
#include "engine/draw/camera.h"
#include "kit/ui_message_box.h"
#include "ui/button.h"
#include "ui/main_frame.h"
#include "ui/ui_manager.h"

namespace App::Ui {

using Lib::Ui::UiManager;

void BackgroundScaler::Created() {
  Ref<Engine::Rectangle> picture = Get<Engine::Rectangle>();
  Vector2 size = picture->Size();
  if (size.x <= 0 || size.y <= 0) return;
  float wider =
      static_cast<float>(Engine::Screen.Width) / static_cast<float>(Engine::Screen.Height) / (size.x / size.y);
  picture->SetSize(size * (wider > 1 ? wider : 1 / wider));
}

void ContainerActivator::Frame() {
  bool isFilled = Container->ChildCount() > 0;
  if (Container->IsActiveSelf() != isFilled) Container->SetActive(isFilled);
}

void ContentOpener::Created() {
  if (Ref<Engine::Button> button = Get<Engine::Button>()) button->Clicked.Add<&ContentOpener::Open>(this);
}

void ContentOpener::Open() {
  Ref<Lib::Ui::MainFrameController> frame = UiManager::Current()->GetController<Lib::Ui::MainFrameController>();
  if (!frame) return;
  frame->OpenContent(ContentName);
  if (!ActivateButton.empty()) frame->SetButtonActive(ActivateButton);
}

void ARKitDemo::Open() { UiMessageBox::OpenMessage("AR", "AR not supported", {}, true); }

}  // namespace App::Ui
