#pragma once

#include <vector>

#include "engine/canvas/image.h"
#include "engine/draw/sprite_renderer.h"

namespace Quillon {

// A common interface for UI graphics and sprites in the world. Does nothing if the object has neither.
class IRendererWrapper {
public:
  virtual ~IRendererWrapper() = default;
  virtual bool IsRendererSupport() const = 0;
  virtual ::Color GetColor() const = 0;
  virtual void SetColor(::Color color) = 0;
  virtual void SetAlpha(float alpha) = 0;
  virtual Engine::Mesh::MaterialRef GetMaterial() const = 0;
  virtual void SetMaterial(Engine::Mesh::MaterialRef material) = 0;
  virtual void SetMaterialDefault() = 0;
};

// The image or sprite of one object. Doesn't support labels.
class RendererWrapper final : public IRendererWrapper {
public:
  explicit RendererWrapper(Ref<Engine::Object> object) : object(std::move(object)) {}

  bool IsRendererSupport() const override { return Graphic() || Sprite(); }
  ::Color GetColor() const override;
  void SetColor(::Color color) override;
  float GetAlpha() const;
  // Unlike SetColor, changes the sprite if the object has both a sprite and an Image.
  void SetAlpha(float alpha) override;
  Engine::Mesh::MaterialRef GetMaterial() const override;
  void SetMaterial(Engine::Mesh::MaterialRef material) override;
  void SetMaterialDefault() override;

  void SetActive(bool active);
  Ref<const Engine::Sprite> GetSprite() const;
  void SetSprite(Ref<const Engine::Sprite> sprite);

private:
  Ref<Engine::Graphic> Graphic() const;
  Ref<Engine::SpriteRenderer> Sprite() const { return object->Get<Engine::SpriteRenderer>(); }
  Ref<Engine::Object> object;
};

// The graphics and sprites of an object and its children that are active at the time of construction.
// SetMaterialDefault also restores their original colours.
class RendererWrapperGroup final : public IRendererWrapper {
public:
  explicit RendererWrapperGroup(const Ref<Engine::Object>& object,
                                const std::vector<Ref<Engine::Object>>& ignored = {});

  bool IsRendererSupport() const override { return !renderers.empty(); }
  // Returns the colour of the object's own graphic or sprite. If it has neither, returns the colour of the first
  // graphic among its children, or of the first sprite if there are no graphics.
  ::Color GetColor() const override;
  void SetColor(::Color color) override;
  void SetAlpha(float alpha) override;
  Engine::Mesh::MaterialRef GetMaterial() const override;
  void SetMaterial(Engine::Mesh::MaterialRef material) override;  // Labels keep their material.
  void SetMaterialDefault() override;

private:
  struct RendererPair {
    ::Color DefaultColor;
    Ref<Engine::Graphic> Graphic;  // Either this or Sprite is set.
    Ref<Engine::SpriteRenderer> Sprite;
    bool IsText = false;

    ::Color& Color() const { return Graphic ? Graphic->Color : Sprite->Color; }
    bool IsAlive() const { return Graphic || Sprite; }
    void SetMaterial(const Engine::Mesh::MaterialRef& material) const;
  };
  std::vector<RendererPair> renderers;
};

// Provides access to its object's colour and sprite, whether the object has an Image or a SpriteRenderer.
class MonoGraphic final : public Engine::Component {
public:
  ::Color GetColor() { return Wrapper().GetColor(); }
  void SetColor(::Color color) { Wrapper().SetColor(color); }
  Ref<const Engine::Sprite> GetSprite() { return Wrapper().GetSprite(); }
  void SetSprite(Ref<const Engine::Sprite> sprite) { Wrapper().SetSprite(std::move(sprite)); }
  void DOColor(::Color color, float duration);
  void DOFade(float alpha, float duration);

private:
  RendererWrapper Wrapper() const { return RendererWrapper(Owner()); }
};

}  // namespace Quillon
