#include "figure/faces.h"

#include <algorithm>

namespace App::Vis {

void Faces::OnStateEntered(std::string_view state) {
  sinceFall = state == "Death" ? 0 : -1;
  if (state == "Attack" || state == "Cast") actionFace = Face::Fierce;
  else if (state == "Summon" || state == "Cheer") actionFace = Face::Happy;
  else if (state == "Dazed") actionFace = Face::Beaten;
  else actionFace = Face::Neutral;
}

void Faces::ShowReaction(Face face, float seconds) {
  reaction = face;
  reactionLeft = seconds;
}

Face Faces::PickFace() const {
  constexpr float fallDuration = 0.4f;
  if (sinceFall >= 0) return sinceFall < fallDuration ? Face::Hurt : Face::Beaten;
  if (reactionLeft > 0) return reaction;
  return actionFace == Face::Neutral ? mood : actionFace;
}

void Faces::LateFrame(float step) {
  if (heads.empty()) return;
  Face face = PickFace();
  reactionLeft = std::max(reactionLeft - step, 0.f);
  if (sinceFall >= 0) sinceFall += step;
  if (face == shownFace) return;
  shownFace = face;
  for (const Ref<SpriteSwapper>& head : heads) {
    if (!head) continue;
    // Also change the default, because animation clips reset the sprite to it.
    head->DefaultSpriteIndex = head->SpriteIndex = float(face);
    head->SetSprite(head->SpriteIndex);
  }
}

void Faces::Reset() {
  mood = actionFace = reaction = Face::Neutral;
  reactionLeft = 0;
  sinceFall = -1;
  LateFrame(0);
}

}  // namespace App::Vis
