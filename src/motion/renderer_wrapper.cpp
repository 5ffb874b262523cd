/*
 * Reads and changes the colour, alpha, material and sprite of objects, whether a UI graphic or a
 * world sprite draws them. RendererWrapper stores just its object and looks up the components on
 * each call, so it notices components that are added or removed later. RendererWrapperGroup
 * instead collects the renderers and their colours once, in its constructor, and its other methods
 * work on that list. MonoGraphic makes a new RendererWrapper for each access and animates colour
 * and alpha through it.
 */
#include "motion/renderer_wrapper.h"

#include <algorithm>

#include "engine/canvas/label.h"
#include "engine/core/tween.h"
#include "engine/core/world.h"

namespace Quillon {

using Engine::Mesh;

static Mesh::MaterialRef DefaultMaterial() {
  return Engine::World::Current().Assets.Load<Engine::Material>("Materials/Default/Alpha");
}

// ---------- RendererWrapper

Ref<Engine::Graphic> RendererWrapper::Graphic() const {
  if (Ref<Engine::Image> image = object->Get<Engine::Image>()) return image;
  // A sprite takes precedence over a raw image.
  return object->Get<Engine::SpriteRenderer>() ? nullptr : Ref<Engine::Graphic>(object->Get<Engine::RawImage>());
}

Color RendererWrapper::GetColor() const {
  if (auto graphic = Graphic()) return graphic->Color;
  auto sprite = Sprite();
  return sprite ? sprite->Color : Color();
}
void RendererWrapper::SetColor(Color color) {
  if (auto graphic = Graphic()) graphic->Color = color;
  else if (auto sprite = Sprite()) sprite->Color = color;
}
// Looks for the sprite first, like SetAlpha, so that DOFade starts from the same alpha that it
// then changes. If the object has both an Image and a sprite, the result can differ from
// GetColor().a.
float RendererWrapper::GetAlpha() const {
  if (auto sprite = Sprite()) return sprite->Color.a;
  auto graphic = Graphic();
  return graphic ? graphic->Color.a : 0;
}
void RendererWrapper::SetAlpha(float alpha) {
  if (auto sprite = Sprite()) sprite->Color.a = alpha;
  else if (auto graphic = Graphic()) graphic->Color.a = alpha;
}
Mesh::MaterialRef RendererWrapper::GetMaterial() const {
  if (auto graphic = Graphic()) return graphic->Material();
  auto sprite = Sprite();
  return sprite ? sprite->Material : nullptr;
}
void RendererWrapper::SetMaterial(Mesh::MaterialRef material) {
  if (auto graphic = Graphic()) graphic->SetMaterial(material);
  else if (auto sprite = Sprite()) sprite->Material = material;
}
// Null is enough for a graphic, but a sprite needs an actual material. If the object has neither,
// SetMaterial ignores the loaded material.
void RendererWrapper::SetMaterialDefault() { SetMaterial(Graphic() ? nullptr : DefaultMaterial()); }

void RendererWrapper::SetActive(bool active) {
  if (auto graphic = Graphic()) graphic->SetEnabled(active);
  else if (auto sprite = Sprite()) sprite->SetEnabled(active);
}
// Returns null for a raw image, although SetSprite can change one, because a raw image is given
// just a texture and not the sprite itself.
Ref<const Engine::Sprite> RendererWrapper::GetSprite() const {
  if (auto image = object->Get<Engine::Image>()) return image->GetSprite();
  auto sprite = Sprite();
  return sprite ? sprite->Sprite : nullptr;
}
void RendererWrapper::SetSprite(Ref<const Engine::Sprite> newSprite) {
  if (auto image = object->Get<Engine::Image>()) image->SetSprite(newSprite);
  else if (auto sprite = Sprite()) sprite->Sprite = newSprite;
  else if (auto rawImage = object->Get<Engine::RawImage>()) rawImage->SetTexture(newSprite->Texture);
}

// ---------- RendererWrapperGroup

RendererWrapperGroup::RendererWrapperGroup(const Ref<Engine::Object>& object,
                                           const std::vector<Ref<Engine::Object>>& ignored) {
  auto isIgnored = [&](const Engine::Component& component) {
    return std::ranges::find(ignored, Ref<Engine::Object>(component.Owner())) != ignored.end();
  };
  // Graphics are added before sprites, and GetColor and GetMaterial rely on this order when the
  // object has no renderer of its own. The colours stored here are those at construction, so a
  // tint applied earlier counts as the default.
  for (const auto& graphic : object->FindAllInChildren<Engine::Graphic>()) {
    if (!isIgnored(*graphic))
      renderers.push_back({.DefaultColor = graphic->Color,
                           .Graphic = graphic,
                           .IsText = dynamic_cast<Engine::Label*>(graphic.Get()) != nullptr});
  }
  for (const auto& sprite : object->FindAllInChildren<Engine::SpriteRenderer>()) {
    if (!isIgnored(*sprite)) renderers.push_back({.DefaultColor = sprite->Color, .Sprite = sprite});
  }
  // Put the object's own renderer first, because GetColor and GetMaterial use the first one.
  auto belongsToObject = [&](const RendererPair& pair) {
    // Each pair was just created with exactly one of the two references, so if Graphic is null,
    // Sprite is set.
    return object == (pair.Graphic ? pair.Graphic->Owner() : pair.Sprite->Owner());
  };
  // If the object has both a graphic and a sprite, this finds the graphic, since graphics come
  // first in the list.
  auto ownRenderer = std::ranges::find_if(renderers, belongsToObject);
  // The swap puts the former first entry in the place of the object's own renderer: A, B, own
  // becomes own, B, A. The order of the others may change because the setters visit the whole
  // list.
  if (ownRenderer != renderers.end()) std::iter_swap(ownRenderer, renderers.begin());
}

// Call this only if IsAlive returns true, because without a graphic it uses Sprite unchecked.
void RendererWrapperGroup::RendererPair::SetMaterial(const Mesh::MaterialRef& material) const {
  if (Graphic) Graphic->SetMaterial(material);
  else Sprite->Material = material;
}

Color RendererWrapperGroup::GetColor() const {
  // Doesn't fall back to the next renderer: once the first one is gone, the result is a default
  // colour even if others remain.
  return renderers.empty() || !renderers.front().IsAlive() ? Color() : renderers.front().Color();
}
void RendererWrapperGroup::SetColor(Color color) {
  for (const RendererPair& pair : renderers) {
    if (pair.IsAlive()) pair.Color() = color;
  }
}
void RendererWrapperGroup::SetAlpha(float alpha) {
  for (const RendererPair& pair : renderers) {
    // Color() returns a reference into the renderer, so this changes the alpha there and leaves
    // red, green and blue alone.
    if (pair.IsAlive()) pair.Color().a = alpha;
  }
}
Mesh::MaterialRef RendererWrapperGroup::GetMaterial() const {
  if (renderers.empty() || !renderers.front().IsAlive()) return nullptr;
  const RendererPair& first = renderers.front();
  return first.Graphic ? first.Graphic->Material() : first.Sprite->Material;
}
void RendererWrapperGroup::SetMaterial(Mesh::MaterialRef material) {
  for (const RendererPair& pair : renderers) {
    if (pair.IsAlive() && !pair.IsText) pair.SetMaterial(material);
  }
}
void RendererWrapperGroup::SetMaterialDefault() {
  for (const RendererPair& pair : renderers) {
    if (!pair.IsAlive()) continue;
    pair.SetMaterial(pair.Graphic ? nullptr : DefaultMaterial());  // For a graphic, null means the default material.
    pair.Color() = pair.DefaultColor;
  }
}

// The start colour is read once, when this is called, so the animation begins at the colour that
// the object has at that moment.
void MonoGraphic::DOColor(Color color, float duration) {
  Engine::Animate<Color>(this, GetColor(), color, duration, [this](Color value) { SetColor(value); });
}
// Goes through the alpha methods rather than the whole colour, so other code can change red, green
// and blue during the fade.
void MonoGraphic::DOFade(float alpha, float duration) {
  Engine::Animate<float>(this, Wrapper().GetAlpha(), alpha, duration,
                         [this](float value) { Wrapper().SetAlpha(value); });
}

}  // namespace Quillon
