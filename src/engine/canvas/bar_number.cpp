#include "engine/canvas/bar_number.h"

#include <cmath>

#include "engine/canvas/rectangle.h"
#include "engine/core/object.h"

namespace Engine {

void BarNumber::Late() {
  if (Text->Text() != measured) {
    measured = Text->Text();
    width = measured.empty() ? 0 : Text->PreferredSize().x;
  }
  constexpr float air = 8, rim = 5;  // At both sides of the number, and around what fills the bar.
  float whole = Get<Rectangle>()->Size().x, place = width + 2 * air;
  float end = rim + Fill->Get<Rectangle>()->Size().x * Fill->Fill();
  bool isPart = end > rim && end < whole - rim - 1;
  constexpr float most = 0.75f;  // A longer number would leave nothing of the bar.
  bool isBehind = width > 0 && isPart && std::abs(end - whole / 2) < place / 2 && place < most * whole;
  if (Place->IsActiveSelf() != isBehind) Place->SetActive(isBehind);
  auto rectangle = Place->Get<Rectangle>();
  if (isBehind && rectangle->Size().x != place) rectangle->SetWidth(place);
}

}  // namespace Engine
