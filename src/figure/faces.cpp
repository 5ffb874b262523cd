/*
 * Picks one face per frame from the fall, the reaction, the animation and the mood, in that order.
 * The other methods only store these inputs; LateFrame passes the result to the heads when it
 * changes.
 */
#include "figure/faces.h"

#include <algorithm>

namespace App::Vis {

void Faces::OnStateEntered(std::string_view state) {
  timeSinceFall = state == "Death" ? 0 : -1;
  if (state == "Attack" || state == "Cast") actionFace = Face::Fierce;
  else if (state == "Summon" || state == "Cheer") actionFace = Face::Happy;
  else if (state == "Dazed") actionFace = Face::Beaten;
  else actionFace = Face::Neutral;
}

void Faces::ShowReaction(Face face, float duration) {
  reaction = face;
  reactionTimeLeft = duration;
}

Face Faces::PickFace() const {
  constexpr float fallDuration = 0.4f;
  // A fall shows Hurt for its first 0.4 seconds, then Beaten until another state is entered or
  // Reset is called.
  if (timeSinceFall >= 0) return timeSinceFall < fallDuration ? Face::Hurt : Face::Beaten;
  if (reactionTimeLeft > 0) return reaction;
  return actionFace == Face::Neutral ? mood : actionFace;
}

void Faces::LateFrame(float step) {
  if (heads.empty()) return;
  // Picked before the timers advance, so that even a reaction shorter than this step is shown for
  // one frame.
  Face face = PickFace();
  reactionTimeLeft = std::max(reactionTimeLeft - step, 0.f);
  if (timeSinceFall >= 0) timeSinceFall += step;
  if (face == visibleFace) return;
  visibleFace = face;
  for (const Ref<SpriteSwapper>& head : heads) {
    if (!head) continue;
    // Also change the default, because animation clips reset the sprite to it.
    head->DefaultSpriteIndex = head->SpriteIndex = float(face);
    head->SetSprite(head->SpriteIndex);
  }
}

void Faces::Reset() {
  mood = actionFace = reaction = Face::Neutral;
  reactionTimeLeft = 0;
  timeSinceFall = -1;
  // A zero step applies the neutral face at once.
  LateFrame(0);
}

}  // namespace App::Vis
