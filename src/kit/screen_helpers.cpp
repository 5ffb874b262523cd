/*
 * Small components that adjust or react on their own object: one scales a picture, one toggles a
 * container, one opens a lobby section. The first two compare before they write, so an unchanged
 * frame sets nothing.
 */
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
  // The size is taken once, before any scaling, so that each frame scales from the original and
  // growth can't add up.
  own = Get<Engine::Rectangle>()->Size();
  Frame();
}

void BackgroundScaler::Frame() {
  // Prevents a division by zero; such a picture keeps its size.
  if (own.x <= 0 || own.y <= 0) return;
  float wider = Engine::Screen.Aspect() / (own.x / own.y);
  Ref<Engine::Rectangle> picture = Get<Engine::Rectangle>();
  // The factor is never below 1. A 1600 by 900 picture on a screen with aspect 2 gives 1.125, so
  // 1800 by 1012.5; with aspect 4:3 it gives 0.75, which is inverted to 1.333, so about 2133 by
  // 1200.
  if (Vector2 size = own * (wider > 1 ? wider : 1 / wider); picture->Size() != size) picture->SetSize(size);
}

void ContainerActivator::Frame() {
  bool isFilled = Container->ChildCount() > 0;
  if (Container->IsActiveSelf() != isFilled) Container->SetActive(isFilled);
}

void ContentOpener::Created() {
  // The button is optional; without one, Open has to be called from elsewhere.
  if (Ref<Engine::Button> button = Get<Engine::Button>()) button->Clicked.Add<&ContentOpener::Open>(this);
}

void ContentOpener::Open() {
  Ref<Lib::Ui::MainFrameController> frame = UiManager::Current()->GetController<Lib::Ui::MainFrameController>();
  // Outside the lobby there may be no main frame, and then nothing happens.
  if (!frame) return;
  frame->OpenContent(ContentName);
  if (!ActivateButton.empty()) frame->SetButtonActive(ActivateButton);
}

void ARKitDemo::Open() { UiMessageBox::OpenMessage("AR", "AR not supported", {}, true); }

}  // namespace App::Ui
