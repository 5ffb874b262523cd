#pragma once

#include <string_view>
#include <vector>

#include "motion/sprite_swapper.h"

namespace App::Vis {

enum class Face { Neutral, Fierce, Hurt, Beaten, Happy, Afraid };  // In the order of the head's sprites.

// Selects a body's facial expression. Reactions to recent events take priority over the current animation, and the
// animation takes priority over the mood.
class Faces {
public:
  void Init(std::vector<Ref<SpriteSwapper>> newHeads) { heads = std::move(newHeads); }
  void SetMood(Face face) { mood = face; }      // Shown unless a reaction or the animation requires another face.
  void OnStateEntered(std::string_view state);  // `state` is the animator's current state.
  // Overrides the expression of the current animation, except after death.
  void ShowReaction(Face face, float duration);
  void LateFrame(float step);
  void Reset();

private:
  Face PickFace() const;

  std::vector<Ref<SpriteSwapper>> heads;
  Face mood = Face::Neutral;
  Face actionFace = Face::Neutral;
  Face reaction = Face::Neutral;
  Face visibleFace = Face::Neutral;
  float reactionTimeLeft = 0;
  float timeSinceFall = -1;  // Seconds since the death animation began. Negative during other animations.
};

}  // namespace App::Vis
