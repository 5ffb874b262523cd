#pragma once

#include <string_view>
#include <vector>

#include "motion/sprite_swapper.h"

namespace App::Vis {

enum class Face { Neutral, Fierce, Hurt, Beaten, Happy, Afraid };  // In the order of a head's pictures.

// What the heads of a body show: how it feels, what it does, and for a moment what was done to it.
class Faces {
public:
  void Init(std::vector<Ref<SpriteSwapper>> itsHeads) { heads = std::move(itsHeads); }
  void SetMood(Face face) { mood = face; }  // When there is nothing else to tell.
  void Do(std::string_view state);          // What its animator does.
  void Show(Face face, float forSeconds);   // Whatever it does meanwhile.
  void LateFrame(float step);
  void Reset();

private:
  Face PickFace() const;

  std::vector<Ref<SpriteSwapper>> heads;
  Face mood = Face::Neutral;
  Face actionFace = Face::Neutral;
  Face reaction = Face::Neutral;
  Face seen = Face::Neutral;
  float reactionLeft = 0;
  float sinceFall = -1;  // Below 0 it stands.
};

}  // namespace App::Vis
