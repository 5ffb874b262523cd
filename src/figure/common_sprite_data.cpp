#include "figure/common_sprite_data.h"

#include "engine/core/animator.h"

namespace App::Vis {

using namespace Engine;

void CommonSpriteData::Add(const Ref<Object>& object) {
  for (const Ref<SpriteRenderer>& sprite : object->GetAllBelow<SpriteRenderer>(Look::AtAll)) {
    Sprites.push_back({sprite, sprite->Color, sprite->Order, sprite->Material});
  }
  for (const Ref<ParticleSystem>& particles : object->GetAllBelow<ParticleSystem>(Look::AtAll)) {
    emitters.push_back({particles, particles->IsEmitting});
  }
  sizes.push_back({object, object->LocalScale()});
}

void CommonSpriteData::UpdateOriginalColors() {
  for (Picture& picture : Sprites) {
    if (picture.Renderer) picture.OriginalColor = picture.Renderer->Color;
  }
}

void CommonSpriteData::Reset() {
  for (const Picture& picture : Sprites) {
    if (!picture.Renderer) continue;
    picture.Renderer->Color = picture.OriginalColor;
    picture.Renderer->Order = picture.OriginalOrder;
    picture.Renderer->Material = picture.OriginalMaterial;
  }
  for (const Emitter& emitter : emitters) {
    if (emitter.Particles) emitter.Particles->IsEmitting = emitter.WasEmitting;
  }
  for (const Size& size : sizes) {
    if (size.Of) size.Of->SetLocalScale(size.Original);
  }
}

void CommonSpriteData::SetColor(Color color) {
  for (const Picture& picture : Sprites) {
    if (picture.Renderer) picture.Renderer->Color = picture.OriginalColor * color;
  }
}

void CommonSpriteData::SetAlpha(float alpha) {
  for (const Picture& picture : Sprites) {
    if (picture.Renderer) picture.Renderer->Color.a = picture.OriginalColor.a * alpha;
  }
}

void CommonSpriteData::SetMaterial(Ref<const Material> material) {
  for (const Picture& picture : Sprites) {
    if (picture.Renderer) picture.Renderer->Material = material;
  }
}

}  // namespace App::Vis
