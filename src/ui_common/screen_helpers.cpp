/*
 * Small components that adapt objects to the screen's shape or to their content, or open parts of
 * the lobby. The background scaler and the aspect layouts store the original values in Created and
 * calculate from those in every frame, so they follow a changing screen without accumulating
 * errors. They write to the rectangle only if the result has changed.
 */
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
  originalSize = Get<Engine::Rectangle>()->Size();
  Frame();
}

void BackgroundScaler::Frame() {
  // Avoids a division by zero for images without a size.
  if (originalSize.x <= 0 || originalSize.y <= 0) return;
  float relativeAspect = Engine::Screen.Aspect() / (originalSize.x / originalSize.y);
  Ref<Engine::Rectangle> rectangle = Get<Engine::Rectangle>();
  // At least 1. The more the aspect ratios of the screen and the image differ, the larger the image has to be.
  float scale = std::max(relativeAspect, 1 / relativeAspect);
  // An image of 1600x900 on a 4:3 screen has a relative aspect of 0.75, so the scale is 1.33 and
  // the size about 2133x1200.
  Vector2 size = originalSize * scale;
  if (rectangle->Size() != size) rectangle->SetSize(size);
}

void AspectLayout::Created() {
  Ref<Engine::Rectangle> rect = Get<Engine::Rectangle>();
  original.Anchor = {rect->AnchorMin(), rect->AnchorMax()};
  original.At = rect->AnchoredPosition();
  original.Size = rect->SizeDelta();
  original.Scale = Owner()->LocalScale();
  if (Ref<Engine::Row> row = Get<Engine::Row>()) original.Gap.x = row->Gap;
  if (Ref<Engine::Grid> grid = Get<Engine::Grid>()) original.Gap = grid->Gap;
  ApplyLayout();
}

void AspectLayout::ApplyLayout() {
  float blend = AspectBlend();  // 0 for the original layout, 1 for the changed one.
  // The applied blend starts at 0, so nothing is written while the screen suits the original
  // layout.
  if (blend == appliedBlend) return;
  auto interpolate = [blend](Vector2 from, Vector2 to) { return from + (to - from) * blend; };
  Engine::Rectangle& rect = *Get<Engine::Rectangle>();
  if (Anchor)
    rect.SetAnchors(interpolate(original.Anchor.Min, Anchor->Min), interpolate(original.Anchor.Max, Anchor->Max));
  if (Size) rect.SetSizeDelta(interpolate(original.Size, *Size));
  if (At) rect.SetAnchoredPosition(interpolate(original.At, *At));
  if (Scale != 1) Owner()->SetLocalScale(original.Scale * (1 + (Scale - 1) * blend));
  // Needs the previous blend, so it must run before appliedBlend is updated.
  if (Gap) AdjustGap(blend - appliedBlend);
  appliedBlend = blend;
}

// Adds a difference instead of setting the new gap, because screens may have changed the gap, too.
void AspectLayout::AdjustGap(float blendChange) {
  // If the gap should grow from 10 to 30, a change in blend from 0 to 0.5 adds 10, and the way
  // back subtracts 10 again.
  Vector2 difference = (*Gap - original.Gap) * blendChange;
  if (Ref<Engine::Row> row = Get<Engine::Row>()) {
    row->Gap += difference.x;
    row->MarkDirty();
  }
  if (Ref<Engine::Grid> grid = Get<Engine::Grid>()) {
    grid->Gap = grid->Gap + difference;
    grid->MarkDirty();
  }
}

float OnTablets::AspectBlend() const { return Engine::Screen.TallFactor(); }
float OnHalfScreens::AspectBlend() const {
  // 0 on a tablet, 1 on half a desktop screen.
  constexpr float tabletAspect = 4 / 3.0F, halfScreenAspect = 960 / 1050.0F;
  // An aspect ratio of 1.1 gives 0.212 / 0.458, or about 0.46. Screens wider than 4:3 give a
  // negative number, which is clamped to 0.
  float blend = (tabletAspect / Engine::Screen.Aspect() - 1) / (tabletAspect / halfScreenAspect - 1);
  return std::clamp(blend, 0.0F, 1.0F);
}
float OnLongPhones::AspectBlend() const { return Engine::Screen.WideFactor(); }

void ContainerActivator::Frame() {
  bool isFilled = Container->ChildCount() > 0;
  if (Container->IsActiveSelf() != isFilled) Container->SetActive(isFilled);
}

void ContentOpener::Created() {
  // Without a button on this object, Open has to be called from elsewhere.
  if (Ref<Engine::Button> button = Get<Engine::Button>()) button->Clicked.Add<&ContentOpener::Open>(this);
}

void ContentOpener::Open() {
  Ref<Lib::Ui::MainFrameController> frame = UiManager::Current()->GetController<Lib::Ui::MainFrameController>();
  // Does nothing if there is no lobby frame at the moment.
  if (!frame) return;
  frame->OpenContent(ContentName);
  if (!ActivateButton.empty()) frame->SetButtonActive(ActivateButton);
}

void ARKitDemo::Open() { UiMessageBox::OpenMessage("AR", "AR not supported", {}, /*closeImmediately*/ true); }

}  // namespace App::Ui
