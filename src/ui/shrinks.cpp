/*
 * Scales an object down to fit its parent by the tighter axis: 400 by 250 in 300 by 200 gives
 * 0.75.
 */
#include "ui/shrinks.h"

#include <algorithm>

#include "engine/canvas/rectangle.h"
#include "engine/core/object.h"

namespace Lib::Ui {

void Shrinks::Late() {
  Vector2 room = Owner()->Parent()->Get<Engine::Rectangle>()->Size(), size = Get<Engine::Rectangle>()->Size();
  float scale = std::clamp(std::min(room.x / size.x, room.y / size.y), 0.1f, 1.0f);
  if (Owner()->LocalScale().x != scale) Owner()->SetLocalScale(scale);
}

}  // namespace Lib::Ui
