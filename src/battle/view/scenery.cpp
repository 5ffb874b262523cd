#include "battle/view/scenery.h"

#include <cmath>
#include <numbers>

#include "engine/core/frame_time.h"
#include "engine/core/object.h"
#include "engine/core/random.h"
#include "engine/draw/camera.h"

namespace App::Vis {

void Sways::Created() {
  phase = Engine::Random.Float(0, 1);
  scale = Owner()->LocalScale();
  rotation = Owner()->LocalRotation();
  sprite = Get<Engine::SpriteRenderer>();
  if (sprite) alpha = sprite->Color.a;
}

void Sways::Frame() {
  auto wave = float(std::sin((Engine::Time.Now / Seconds + phase) * 2 * std::numbers::pi));
  if (Turn != 0) Owner()->SetLocalRotation(rotation + (Turn * wave));
  // Only adds the difference, because other code may move the object, too.
  if (Move != Vector2()) Owner()->SetLocalPosition(Owner()->LocalPosition() + (Move * (wave - previousWave)));
  if (Stretch != Vector2())
    Owner()->SetLocalScale({scale.x * (1 + (Stretch.x * wave)), scale.y * (1 + (Stretch.y * wave)), scale.z});
  previousWave = wave;
  if (!sprite) return;
  if (Bend != 0) sprite->Bend = Bend * wave;
  if (Glimmer != 0) sprite->Color.a = alpha * (1 - Glimmer + (Glimmer * wave));
}

void Drifts::Frame() {
  float x = Owner()->LocalPosition().x + (Speed * Engine::Time.Step);
  bool hasReachedEnd = std::abs(x) > Reach && x * Speed > 0;
  if (hasReachedEnd) x = -std::copysign(Reach, Speed);  // Start over on the other side.
  Owner()->SetLocalX(x);
}

void FillsView::LateFrame() {
  constexpr float margin = 1.05f;  // Critical hits tilt the camera for a moment, which would uncover the corners.
  Get<Engine::SpriteRenderer>()->Size = Owner()->FindInParents<Engine::Camera>()->View().Size() * margin;
}

}  // namespace App::Vis
