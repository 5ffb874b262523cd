#pragma once

#include "base/fields.h"
#include "engine/core/component.h"
#include "engine/draw/sprite_renderer.h"

// What keeps a place alive while nobody looks at it.
namespace App::Vis {

// Goes to and fro in waves: palms nod, lanterns swing, ships bob, light glimmers. Each begins somewhere else in its
// wave.
class Sways final : public Engine::Component {
public:
  float Seconds = 4;  // For one wave.
  float Turn = 0;     // How far it goes to each side, in degrees,
  Vector2 Move;       // in units,
  Vector2 Stretch;    // in parts of its size,
  float Bend = 0;     // its top in parts of its height,
  float Glimmer = 0;  // and its alpha.
  FIELDS(Seconds, Turn, Move, Stretch, Bend, Glimmer)

  void Created() override;
  void Frame() override;

private:
  float phase = 0;
  float before = 0;  // The wave in the last frame. Others may move it too.
  Vector3 scale;
  float rotation = 0, alpha = 1;
  Ref<Engine::SpriteRenderer> picture;
};

// Floats by and comes again from the other side: clouds, birds, fog.
class Drifts final : public Engine::Component {
public:
  float Speed = 0.1f;  // Units a second, to the right.
  float Reach = 15;    // How far it goes to each side of the middle.
  FIELDS(Speed, Reach)
  void Frame() override;
};

// Below a camera: its picture always fills what that one sees. For the dark edge round a place.
class FillsView final : public Engine::Component {
public:
  void LateFrame() override;
};

}  // namespace App::Vis
