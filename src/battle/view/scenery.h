#pragma once

#include "base/fields.h"
#include "engine/core/component.h"
#include "engine/draw/sprite_renderer.h"

// Components that animate the scenery of a battlefield.
namespace App::Vis {

// Animates an object with a sine wave: palms sway, lanterns swing, ships bob, lights flicker. Each object starts at a
// random phase.
class Sways final : public Engine::Component {
public:
  float Seconds = 4;  // The duration of one wave.
  float Turn = 0;     // The maximum rotation to each side, in degrees.
  Vector2 Move;       // The maximum movement in each direction, in units.
  Vector2 Stretch;    // The maximum change in size, as a fraction of the size.
  float Bend = 0;     // How far the top moves, as a fraction of the height.
  float Glimmer = 0;  // How far the alpha value varies above and below its average, as a fraction of its maximum.
  FIELDS(Seconds, Turn, Move, Stretch, Bend, Glimmer)

  void Created() override;
  void Frame() override;

private:
  float phase = 0;
  // The value of the wave in the last frame. Only the difference is added to the position, because other code may move
  // the object, too.
  float previousWave = 0;
  Vector3 scale;
  float rotation = 0, alpha = 1;
  Ref<Engine::SpriteRenderer> sprite;
};

// Moves an object sideways. When it reaches the end, it starts over on the other side. Used for clouds, birds and fog.
class Drifts final : public Engine::Component {
public:
  float Speed = 0.1f;  // In units per second, to the right.
  float Reach = 15;    // The maximum distance from the middle, on each side.
  FIELDS(Speed, Reach)
  void Frame() override;
};

// Makes a sprite fill the view of its parent camera. Used for the dark edge around a battlefield.
class FillsView final : public Engine::Component {
public:
  void LateFrame() override;
};

}  // namespace App::Vis
