#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/draw/sprite_renderer.h"
#include "motion/sprite_swapper.h"

// Several looks in one template, by name: "winter", "gold". Tools write them into templates and apply them.
namespace App::Vis {

// One part of a template that looks different by name.
class PrefabVariant : public Engine::Component {
public:
  virtual void Apply([[maybe_unused]] std::string_view variant) {}
  virtual std::vector<std::string> GetVariantsNames() const { return {}; }
  virtual void Clear() {}
};

// An object that belongs to some of the looks only.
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

// Another picture for each look. A look without one changes nothing.
class SpriteRendererVariant final : public PrefabVariant {
public:
  struct SpriteVariant {
    std::string VariantName;
    Ref<const Engine::Sprite> Sprite;
    FIELDS(VariantName, Sprite)
  };
  void AddVariant(std::string_view name, Ref<const Engine::Sprite> sprite);  // In place of the one with this name.
  Ref<const Engine::Sprite> GetSpriteVariant(std::string_view name) const;
  int GetVariantsCount() const { return int(spriteVariants.size()); }
  bool IsEqual(const SpriteRendererVariant& other) const;  // In whatever order.
  void Apply(std::string_view variant) override;
  std::vector<std::string> GetVariantsNames() const override;
  FIELDS(Named("SpriteVariants", spriteVariants))

private:
  std::vector<SpriteVariant> spriteVariants;
};

// The same for an animated picture.
class SpriteSwapperVariant final : public PrefabVariant {
public:
  using Pictures = std::vector<Ref<const Engine::Sprite>>;
  struct SpriteVariants {
    std::string VariantName;
    Pictures Sprites;
    FIELDS(VariantName, Sprites)
  };
  void AddVariant(std::string_view name, Pictures sprites);
  const Pictures* GetSpritesVariant(std::string_view name) const;  // Null for none.
  int GetVariantsCount() const { return int(spriteVariants.size()); }
  bool IsEqual(const SpriteSwapperVariant& other) const;
  void Apply(std::string_view variant) override;
  std::vector<std::string> GetVariantsNames() const override;
  FIELDS(Named("SpriteVariants", spriteVariants))

private:
  std::vector<SpriteVariants> spriteVariants;
};

// A picture that keeps its colour, whatever the body around it is tinted with.
class ColorForcer final : public Engine::Component {
public:
  void Created() override;
  void LateFrame() override;

private:
  ::Color color;
  Ref<Engine::SpriteRenderer> ren;
};

}  // namespace App::Vis
