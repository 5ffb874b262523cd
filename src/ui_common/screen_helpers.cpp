#include "ui_common/screen_helpers.h"

#include <algorithm>

#include "engine/canvas/layout.h"
#include "engine/draw/camera.h"
#include "ui/button.h"
#include "ui/main_frame.h"
#include "ui/ui_manager.h"
#include "ui_common/ui_message_box.h"

namespace App::Ui {

using Lib::Ui::UiManager;

void BackgroundScaler::Created() {
  own = Get<Engine::Rectangle>()->Size();
  Frame();
}

void BackgroundScaler::Frame() {
  if (own.x <= 0 || own.y <= 0) return;
  float wider = Engine::Screen.Aspect() / (own.x / own.y);
  Ref<Engine::Rectangle> picture = Get<Engine::Rectangle>();
  if (Vector2 size = own * (wider > 1 ? wider : 1 / wider); picture->Size() != size) picture->SetSize(size);
}

void AspectLayout::Created() {
  Ref<Engine::Rectangle> rect = Get<Engine::Rectangle>();
  own = {
      {rect->AnchorMin(), rect->AnchorMax()}, rect->AnchoredPosition(), rect->SizeDelta(), {}, Owner()->LocalScale()};
  if (Ref<Engine::Row> row = Get<Engine::Row>()) own.Gap.x = row->Gap;
  if (Ref<Engine::Grid> grid = Get<Engine::Grid>()) own.Gap = grid->Gap;
  ApplyLayout();
}

void AspectLayout::ApplyLayout() {
  float share = AspectBlend();
  if (share == appliedShare) return;
  auto between = [share](Vector2 from, Vector2 to) { return from + (to - from) * share; };
  Engine::Rectangle& rect = *Get<Engine::Rectangle>();
  if (Anchor) rect.SetAnchors(between(own.Anchor.Min, Anchor->Min), between(own.Anchor.Max, Anchor->Max));
  if (Size) rect.SetSizeDelta(between(own.Size, *Size));
  if (At) rect.SetAnchoredPosition(between(own.At, *At));
  if (Scale != 1) Owner()->SetLocalScale(own.Scale * (1 + (Scale - 1) * share));
  if (Gap) AdjustGap(share - appliedShare);
  appliedShare = share;
}

// Adds only the difference, because screens may have changed the gap, too.
void AspectLayout::AdjustGap(float share) {
  Vector2 more = (*Gap - own.Gap) * share;
  if (Ref<Engine::Row> row = Get<Engine::Row>()) {
    row->Gap += more.x;
    row->MarkDirty();
  }
  if (Ref<Engine::Grid> grid = Get<Engine::Grid>()) {
    grid->Gap = grid->Gap + more;
    grid->MarkDirty();
  }
}

float OnTablets::AspectBlend() const { return Engine::Screen.TallFactor(); }
float OnHalfScreens::AspectBlend() const {
  constexpr float tablet = 4 / 3.0F, half = 960 / 1050.0F;
  return std::clamp((tablet / Engine::Screen.Aspect() - 1) / (tablet / half - 1), 0.0F, 1.0F);
}
float OnLongPhones::AspectBlend() const { return Engine::Screen.WideFactor(); }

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
