#pragma once

#include <string_view>
#include <vector>

#include "motion/sprite_swapper.h"

namespace App::Vis {

enum class Face { Usual, Fierce, Hurt, Beaten, Happy, Afraid };  // In the order of a head's pictures.

// What the heads of a body show: how it feels, what it does, and for a moment what was done to it.
class Faces {
public:
  void Begin(std::vector<Ref<SpriteSwapper>> itsHeads) { heads = std::move(itsHeads); }
  void Feel(Face face) { usual = face; }   // When there is nothing else to tell.
  void Do(std::string_view state);         // What its animator does.
  void Show(Face face, float forSeconds);  // Whatever it does meanwhile.
  void Late(float step);
  void Rest();

private:
  Face Wanted() const;

  std::vector<Ref<SpriteSwapper>> heads;
  Face usual = Face::Usual;
  Face doing = Face::Usual;
  Face moment = Face::Usual;
  Face seen = Face::Usual;
  float momentLeft = 0;
  float sinceFall = -1;  // Below 0 it stands.
};

}  // namespace App::Vis
