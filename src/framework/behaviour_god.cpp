#include "framework/behaviour_god.h"

#include "engine/draw/sprite_renderer.h"

namespace Core {

Ref<Engine::Object> BehaviourGod::FindParent(std::string_view name) const {
  for (Ref<Engine::Object> parent = Owner()->Parent(); parent; parent = parent->Parent()) {
    if (parent->Name == name) return parent;
  }
  return nullptr;
}

void BehaviourGod::SetColor(Color color) {
  for (const Ref<Engine::SpriteRenderer>& sprite : Owner()->FindAllInChildren<Engine::SpriteRenderer>())
    sprite->Color = color;
}

}  // namespace Core
