/*
 * Stores names or sprites for each variant and puts those of a requested variant into effect. Both
 * sprite components share the lookup templates below, so adding a name twice updates one entry.
 * ColorForcer doesn't depend on variants: it remembers a colour at creation and writes it back in
 * LateFrame.
 */
#include "figure/variants.h"

#include <algorithm>

namespace App::Vis {

namespace {

template <class List>
auto FindVariant(List& list, std::string_view name) {
  auto found = std::ranges::find_if(list, [&](const auto& variant) { return variant.VariantName == name; });
  // Points into the list itself, so the result must not be kept after the list has changed.
  return found == list.end() ? nullptr : &*found;
}

template <class List>
auto& FindOrAdd(List& list, std::string_view name) {
  auto* found = FindVariant(list, name);
  // A new entry gets only its name here. The caller fills in the sprites.
  return found ? *found : list.emplace_back(typename List::value_type{.VariantName = std::string(name)});
}

template <class List>
std::vector<std::string> NamesOf(const List& list) {
  std::vector<std::string> names;
  for (const auto& variant : list) names.push_back(variant.VariantName);
  return names;
}

}  // namespace

void PrefabGameObjectVariant::SetForVariant(std::string_view name) {
  if (!IsForVariant(name)) variants.emplace_back(name);
}

bool PrefabGameObjectVariant::IsForVariant(std::string_view name) const {
  // With an empty list, this is false for every name, so Apply deactivates the object.
  return std::ranges::find(variants, name) != variants.end();
}

void SpriteRendererVariant::AddVariant(std::string_view name, Ref<const Engine::Sprite> sprite) {
  FindOrAdd(spriteVariants, name).Sprite = sprite;
}

Ref<const Engine::Sprite> SpriteRendererVariant::GetSpriteVariant(std::string_view name) const {
  const SpriteVariant* found = FindVariant(spriteVariants, name);
  return found ? found->Sprite : nullptr;
}

// Only this object's own variants are looked up in the other one. Without comparing the counts,
// {winter} would equal {winter, gold}.
bool SpriteRendererVariant::IsEqual(const SpriteRendererVariant& other) const {
  return GetVariantsCount() == other.GetVariantsCount() &&
         std::ranges::all_of(spriteVariants, [&](const SpriteVariant& ownVariant) {
           return other.GetSpriteVariant(ownVariant.VariantName) == ownVariant.Sprite;
         });
}

void SpriteRendererVariant::Apply(std::string_view variant) {
  // Calls FindVariant because a null from GetSpriteVariant can mean either a missing variant or a
  // stored null. A stored null is applied too and clears the sprite.
  if (const SpriteVariant* found = FindVariant(spriteVariants, variant))
    Get<Engine::SpriteRenderer>()->Sprite = found->Sprite;
}

std::vector<std::string> SpriteRendererVariant::GetVariantsNames() const { return NamesOf(spriteVariants); }

void SpriteSwapperVariant::AddVariant(std::string_view name, SpriteList sprites) {
  FindOrAdd(spriteVariants, name).Sprites = std::move(sprites);
}

const SpriteSwapperVariant::SpriteList* SpriteSwapperVariant::GetSpritesVariant(std::string_view name) const {
  const SpriteVariants* found = FindVariant(spriteVariants, name);
  return found ? &found->Sprites : nullptr;
}

bool SpriteSwapperVariant::IsEqual(const SpriteSwapperVariant& other) const {
  return GetVariantsCount() == other.GetVariantsCount() &&
         std::ranges::all_of(spriteVariants, [&](const SpriteVariants& ownVariant) {
           const SpriteList* otherSprites = other.GetSpritesVariant(ownVariant.VariantName);
           // Unlike the order of the variants, the order of the sprites within a variant matters.
           return otherSprites && *otherSprites == ownVariant.Sprites;
         });
}

void SpriteSwapperVariant::Apply(std::string_view variant) {
  if (const SpriteList* found = GetSpritesVariant(variant)) Get<SpriteSwapper>()->Sprites = *found;
}

std::vector<std::string> SpriteSwapperVariant::GetVariantsNames() const { return NamesOf(spriteVariants); }

void ColorForcer::Created() {
  ren = Get<Engine::SpriteRenderer>();
  if (ren) color = ren->Color;
}

void ColorForcer::LateFrame() {
  // Overwrites not only tints but any colour given to the renderer after Created.
  if (ren) ren->Color = color;
}

}  // namespace App::Vis
