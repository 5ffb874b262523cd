#pragma once

#include "base/fields.h"
#include "engine/core/component.h"
#include "engine/draw/sprite_renderer.h"

// Components that animate the scenery of a battlefield.
namespace App::Vis {

// Moves an object back and forth in waves: palms sway, lanterns swing, ships bob, lights flicker. Each object starts at
// a random phase.
class Sways final : public Engine::Component {
public:
  float Seconds = 4;  // The duration of one wave.
  float Turn = 0;     // The largest rotation to each side, in degrees.
  Vector2 Move;       // The largest movement, in units.
  Vector2 Stretch;    // The largest change of size, relative to the size.
  float Bend = 0;     // How far the top moves, relative to the height.
  float Glimmer = 0;  // How far the alpha value varies above and below its average, relative to its maximum.
  FIELDS(Seconds, Turn, Move, Stretch, Bend, Glimmer)

  void Created() override;
  void Frame() override;

private:
  float phase = 0;
  // The wave in the last frame. Only the difference is added to the position, because others may move the object, too.
  float previousWave = 0;
  Vector3 scale;
  float rotation = 0, alpha = 1;
  Ref<Engine::SpriteRenderer> sprite;
};

// Moves an object to the side and, when it has reached the end, starts again on the other side. For clouds, birds and
// fog.
class Drifts final : public Engine::Component {
public:
  float Speed = 0.1f;  // In units per second, to the right.
  float Reach = 15;    // The largest distance from the middle, on each side.
  FIELDS(Speed, Reach)
  void Frame() override;
};

// Makes a sprite fill the view of its parent camera. Used for the dark edge around a battlefield.
class FillsView final : public Engine::Component {
public:
  void LateFrame() override;
};

}  // namespace App::Vis
