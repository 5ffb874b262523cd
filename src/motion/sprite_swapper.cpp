#include "motion/sprite_swapper.h"

#include <algorithm>

#include "framework/scene_objects.h"
#include "res/resource_manager.h"

namespace App::Vis {

void SpriteSwapper::Created() {
  cachedRenderer = Get<Engine::SpriteRenderer>();
  Reset();
  SetSprite(SpriteIndex);
}

void SpriteSwapper::SetSprite(float newIndex) {
  auto index = int(newIndex);  // Animation clips can set any number. Its integer part selects the sprite.
  if (index < 0 || index >= int(Sprites.size()) || !cachedRenderer) return;
  currentIndex = index;
  cachedRenderer->Sprite = Sprites[size_t(index)];
  cachedRenderer->SetEnabled(bool(cachedRenderer->Sprite));
}

bool SpriteSwapper::HasSprite(const Ref<const Engine::Sprite>& sprite) const {
  return std::ranges::find(Sprites, sprite) != Sprites.end();
}

void DestroyAfterTicks::Frame() {
  if (++currentTicks >= Ticks) Owner()->Destroy();
}

void DestroyOnFinishParticle::Created() { particleSystems = Owner()->FindAllInChildren<Engine::ParticleSystem>(); }

void DestroyOnFinishParticle::Frame() {
  bool isPlaying = std::ranges::any_of(particleSystems, [](const Ref<Engine::ParticleSystem>& particles) {
    return particles && particles->IsPlaying();
  });
  if (!isPlaying) Lib::Res::ResourceManager::Current()->DestroyGameObject(Owner());
}

// Finds the parts of the skin and the normal parts that they replace, such as "Head_gold" and "Head".
void Skinable::Created() {
  if (SkinSuffix.empty()) return;
  Kelvar::RunOnChildrenRecursive(Owner(), [this](Engine::Object& part) {
    if (!part.Name.ends_with(SkinSuffix) || !part.Parent()) return;
    std::string name = part.Name.substr(0, part.Name.size() - SkinSuffix.size());
    for (const Ref<Engine::Object>& original : part.Parent()->Children()) {
      if (original->Name == name) originalParts.emplace_back(name, original);
    }
    skinParts.emplace_back(name, &part);
  });
}

void Skinable::SetPartsActive(const std::vector<Part>& parts, bool active) {
  for (const auto& [name, part] : parts) {
    if (!part) continue;
    // Animation clips find the active part by this name.
    part->Name = active ? name : name + "_disabled";
    part->SetActive(active);
  }
}

void Skinable::Apply(bool skinOn) {
  SetPartsActive(skinParts, skinOn);
  SetPartsActive(originalParts, !skinOn);
}

}  // namespace App::Vis
