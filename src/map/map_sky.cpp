/*
 * Moves the clouds that hide a change of region, and fills and places the page indicator.
 * SetPosition stores the direction and progress, from which ClearSky continues frame by frame.
 */
#include "map/map_sky.h"

#include "engine/core/templates.h"

namespace App::Map {

void MapSky::SetPosition(Direction direction, float amount01) {
  float wideFactor = Engine::Screen.WideFactor();
  for (const ParalllaxDef& layer : Parallaxes) {
    // A factor of 0 gives the normal position and 1 the wide one: -10 and -14 with 0.5 give -12.
    Vector3 leftPosition = layer.LeftPos + (layer.LeftPosWide - layer.LeftPos) * wideFactor;
    Vector3 rightPosition = layer.RightPos + (layer.RightPosWide - layer.RightPos) * wideFactor;
    Vector3 startPosition = direction == Left ? rightPosition : leftPosition;
    Vector3 endPosition = direction == Left ? leftPosition : rightPosition;
    layer.Transform->SetLocalPosition(startPosition + (endPosition - startPosition) * amount01);
  }
  Dir = direction;
  Position01 = amount01;
}

// The step must not be 0. From 0.5, a positive step ends at 1 or slightly beyond, and a negative
// one at 0 or slightly below.
Engine::Coroutine MapSky::ClearSky(float step) {
  while (Position01 > 0 && Position01 < 1) {  // At 0 and 1, the clouds are out of view.
    SetPosition(Dir, Position01 + step);
    co_await Engine::NextFrame();
  }
}

void PageCounterMapView::Set(const std::string& leagueName, int currentTier, int maxTiers) {
  LeagueName->Value = leagueName;
  Plate->Owner()->SetActive(maxTiers > 1);
  PanelTr->SetActive(maxTiers > 1);
  if (maxTiers < 2) return;
  constexpr float margin = 0.6F;  // Both sides combined, as a fraction of DotWidth.
  // Three regions give 44 * 3.6 = 158.4.
  Plate->SetWidth(DotWidth * (float(maxTiers) + margin));
  // Surplus dots are removed from the back, which keeps the template in front.
  size_t dotCount = size_t(maxTiers);
  while (PanelTr->Children().size() < dotCount) Engine::Instantiate(PanelTr->Children().front(), PanelTr);
  while (PanelTr->Children().size() > dotCount) PanelTr->Children().back()->DestroyNow();
  Aligner->InitFromTransform(*PanelTr);
  int tier = 1;
  for (const Ref<Engine::Object>& dot : PanelTr->Children()) {
    dot->Find("Actual")->SetActive(tier == currentTier);
    tier++;
  }
}

void PageCounterMapView::LateFrame() {
  Rect view = Camera->View();
  Vector3 position = Owner()->Position();
  // The relative position wins if both flags are set.
  if (UseRelativeBottomPosition) position.y = view.y + view.height * RelativePositionToCameraBottom;
  else if (UseAbsoluteBottomPosition) position.y = view.y + AbsolutePositionToCameraBottom;
  Owner()->SetPosition(position);
}

}  // namespace App::Map
