#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/draw/sprite_renderer.h"
#include "motion/sprite_swapper.h"

// These components give a JSON template several looks, called variants, with names such as "winter". Currently unused.
namespace App::Vis {

// A part of a JSON template that depends on the variant.
class PrefabVariant : public Engine::Component {
public:
  virtual void Apply([[maybe_unused]] std::string_view variant) {}
  virtual std::vector<std::string> GetVariantsNames() const { return {}; }
  virtual void Clear() {}
};

// An object that is active only in some variants.
class PrefabGameObjectVariant final : public PrefabVariant {
public:
  void SetForVariant(std::string_view name);
  bool IsForVariant(std::string_view name) const;
  void Apply(std::string_view variant) override { Owner()->SetActive(IsForVariant(variant)); }
  std::vector<std::string> GetVariantsNames() const override { return variants; }
  void Clear() override { variants.clear(); }
  FIELDS(Named("Variants", variants))

private:
  std::vector<std::string> variants;
};

// Gives its object's SpriteRenderer a different sprite for each variant. The current sprite is kept for variants that
// aren't in the list.
class SpriteRendererVariant final : public PrefabVariant {
public:
  struct SpriteVariant {
    std::string VariantName;
    Ref<const Engine::Sprite> Sprite;
    FIELDS(VariantName, Sprite)
  };
  // Replaces the sprite if the variant already exists.
  void AddVariant(std::string_view name, Ref<const Engine::Sprite> sprite);
  Ref<const Engine::Sprite> GetSpriteVariant(std::string_view name) const;
  int GetVariantsCount() const { return int(spriteVariants.size()); }
  bool IsEqual(const SpriteRendererVariant& other) const;  // Ignores the order of the variants.
  void Apply(std::string_view variant) override;
  std::vector<std::string> GetVariantsNames() const override;
  FIELDS(Named("SpriteVariants", spriteVariants))

private:
  std::vector<SpriteVariant> spriteVariants;
};

// An animated part with different sprites for each variant.
class SpriteSwapperVariant final : public PrefabVariant {
public:
  using SpriteList = std::vector<Ref<const Engine::Sprite>>;
  struct SpriteVariants {
    std::string VariantName;
    SpriteList Sprites;
    FIELDS(VariantName, Sprites)
  };
  void AddVariant(std::string_view name, SpriteList sprites);
  const SpriteList* GetSpritesVariant(std::string_view name) const;  // Returns null if there is no such variant.
  int GetVariantsCount() const { return int(spriteVariants.size()); }
  bool IsEqual(const SpriteSwapperVariant& other) const;
  void Apply(std::string_view variant) override;
  std::vector<std::string> GetVariantsNames() const override;
  FIELDS(Named("SpriteVariants", spriteVariants))

private:
  std::vector<SpriteVariants> spriteVariants;
};

// Keeps a sprite's original colour when the body is tinted.
class ColorForcer final : public Engine::Component {
public:
  void Created() override;
  void LateFrame() override;

private:
  ::Color color;
  Ref<Engine::SpriteRenderer> ren;
};

}  // namespace App::Vis
