#include "map/map_sky.h"

#include "engine/core/templates.h"

namespace App::Map {

void MapSky::SetPosition(Direction direction, float amount01) {
  float longer = Engine::Screen.WideFactor();
  for (const ParalllaxDef& bank : Parallaxes) {
    Vector3 left = bank.LeftPos + (bank.LeftPosWide - bank.LeftPos) * longer;
    Vector3 right = bank.RightPos + (bank.RightPosWide - bank.RightPos) * longer;
    Vector3 from = direction == Left ? right : left, to = direction == Left ? left : right;
    bank.Transform->SetLocalPosition(from + (to - from) * amount01);
  }
  Dir = direction;
  Position01 = amount01;
}

Engine::Coroutine MapSky::ClearSky(float speed) {
  while (Position01 > 0 && Position01 < 1) {
    SetPosition(Dir, Position01 + speed);
    co_await Engine::NextFrame();
  }
}

void PageCounterMapView::Set(const std::string& land, int currentTier, int maxTiers) {
  Land->Value = land;
  Plate->Owner()->SetActive(maxTiers > 1);
  PanelTr->SetActive(maxTiers > 1);
  if (maxTiers < 2) return;
  Plate->SetWidth(DotWidth * (float(maxTiers) + 0.6F));
  size_t wanted = size_t(maxTiers);
  while (PanelTr->Children().size() < wanted) Engine::Instantiate(PanelTr->Children().front(), PanelTr);
  while (PanelTr->Children().size() > wanted) PanelTr->Children().back()->DestroyNow();
  Aligner->InitFromTransform(*PanelTr);
  int tier = 1;
  for (const Ref<Engine::Object>& dot : PanelTr->Children()) dot->Find("Actual")->SetActive(tier++ == currentTier);
}

void PageCounterMapView::LateFrame() {
  Rect view = Camera->View();
  Vector3 place = Owner()->Position();
  if (UseRelativeBottomPosition) place.y = view.y + view.height * RelativePositionToCameraBottom;
  else if (UseAbsoluteBottomPosition) place.y = view.y + AbsolutePositionToCameraBottom;
  Owner()->SetPosition(place);
}

}  // namespace App::Map
