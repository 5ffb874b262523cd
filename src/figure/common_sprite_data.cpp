/*
 * Records how a body's parts look, so that effects can change them and later undo it. Add takes
 * the snapshot, and the setters compute from it rather than from the current look, so repeated
 * effects don't build up. Reset writes the whole snapshot back.
 */
#include "figure/common_sprite_data.h"

namespace App::Vis {

using namespace Engine;

// Call this while the object has its original look, because whatever is found here becomes the
// state that Reset restores. Entries are appended to those of earlier calls.
void CommonSpriteData::Add(const Ref<Object>& object) {
  for (const Ref<Renderer>& renderer : object->FindAllInChildren<Renderer>(Include::Inactive))
    originalOrders.push_back({renderer, renderer->Order});
  for (const Ref<SpriteRenderer>& sprite : object->FindAllInChildren<SpriteRenderer>(Include::Inactive)) {
    // Sprites on the ground, such as the shadow, keep their colour and material when the body is recoloured.
    (sprite->Order > GroundOrder ? Sprites : groundSprites).push_back({sprite, sprite->Color, sprite->Material});
  }
  for (const Ref<ParticleSystem>& particles : object->FindAllInChildren<ParticleSystem>(Include::Inactive)) {
    originalEmission.push_back({particles, particles->IsEmitting});
  }
  for (const Ref<SpriteSwapper>& swapper : object->FindAllInChildren<SpriteSwapper>(Include::Inactive))
    SpriteSwappers.push_back(swapper);
  // Only the scale of the object itself is stored, not those of its children.
  originalScales.push_back({object, object->LocalScale()});
}

void CommonSpriteData::UpdateOriginalColors() {
  // A tint or fade that is active now would become part of the original colours, so undo it first.
  for (SpriteState& sprite : Sprites) {
    if (sprite.Renderer) sprite.OriginalColor = sprite.Renderer->Color;
  }
}

void CommonSpriteData::Reset() {
  for (const auto* sprites : {&Sprites, &groundSprites}) {
    for (const SpriteState& sprite : *sprites) {
      if (!sprite.Renderer) continue;
      sprite.Renderer->Color = sprite.OriginalColor;
      sprite.Renderer->Material = sprite.OriginalMaterial;
    }
  }
  for (const auto& [renderer, order] : originalOrders) {
    if (renderer) renderer->Order = order;
  }
  for (const Ref<SpriteSwapper>& swapper : SpriteSwappers) {
    if (swapper) swapper->Reset();
  }
  for (const auto& [particles, wasEmitting] : originalEmission) {
    if (particles) particles->IsEmitting = wasEmitting;
  }
  for (const auto& [object, scale] : originalScales) {
    if (object) object->SetLocalScale(scale);
  }
}

// This replaces the whole colour, including the alpha, so an earlier SetAlpha is lost. To combine
// both, call SetAlpha last.
void CommonSpriteData::SetColor(Color color) {
  for (const SpriteState& sprite : Sprites) {
    if (sprite.Renderer) sprite.Renderer->Color = sprite.OriginalColor * color;
  }
}

void CommonSpriteData::SetAlpha(float alpha) {
  for (const auto* sprites : {&Sprites, &groundSprites}) {
    for (const SpriteState& sprite : *sprites) {
      // An original alpha of 0.5 and an `alpha` of 0.5 give 0.25, however often this is called.
      if (sprite.Renderer) sprite.Renderer->Color.a = sprite.OriginalColor.a * alpha;
    }
  }
}

void CommonSpriteData::ResetMaterials() {
  for (const SpriteState& sprite : Sprites) {
    if (sprite.Renderer) sprite.Renderer->Material = sprite.OriginalMaterial;
  }
}

void CommonSpriteData::SetMaterial(Ref<const Material> material) {
  for (const SpriteState& sprite : Sprites) {
    if (sprite.Renderer) sprite.Renderer->Material = material;
  }
}

}  // namespace App::Vis
