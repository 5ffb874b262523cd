#include "figure/faces.h"

#include <algorithm>

namespace App::Vis {

void Faces::Do(std::string_view state) {
  sinceFall = state == "Death" ? 0 : -1;
  if (state == "Attack" || state == "Cast") doing = Face::Fierce;
  else if (state == "Summon" || state == "Cheer") doing = Face::Happy;
  else if (state == "Dazed") doing = Face::Beaten;
  else doing = Face::Usual;
}

void Faces::Show(Face face, float forSeconds) {
  moment = face;
  momentLeft = forSeconds;
}

Face Faces::Wanted() const {
  constexpr float untilItLies = 0.4f;
  if (sinceFall >= 0) return sinceFall < untilItLies ? Face::Hurt : Face::Beaten;
  if (momentLeft > 0) return moment;
  return doing == Face::Usual ? usual : doing;
}

void Faces::Late(float step) {
  if (heads.empty()) return;
  Face face = Wanted();
  momentLeft = std::max(momentLeft - step, 0.f);
  if (sinceFall >= 0) sinceFall += step;
  if (face == seen) return;
  seen = face;
  for (const Ref<SpriteSwapper>& head : heads) {
    if (!head) continue;
    head->DefaultSpriteIndex = head->SpriteIndex = float(face);  // Clips put back what is usual.
    head->SetSprite(head->SpriteIndex);
  }
}

void Faces::Rest() {
  usual = doing = moment = Face::Usual;
  momentLeft = 0;
  sinceFall = -1;
  Late(0);
}

}  // namespace App::Vis
