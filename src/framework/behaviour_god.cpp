#include "framework/behaviour_god.h"

#include "engine/draw/sprite_renderer.h"

namespace Core {

Ref<Engine::Object> BehaviourGod::FindParent(std::string_view name) const {
  for (Ref<Engine::Object> above = Owner()->Parent(); above; above = above->Parent()) {
    if (above->Name == name) return above;
  }
  return nullptr;
}

void BehaviourGod::SetColor(Color color) {
  for (const Ref<Engine::SpriteRenderer>& sprite : Owner()->FindAllInChildren<Engine::SpriteRenderer>())
    sprite->Color = color;
}

}  // namespace Core
