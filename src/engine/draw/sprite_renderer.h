#pragma once

#include <memory>

#include "engine/draw/renderer.h"

namespace Engine {

// Shows a sprite in the world. Shows nothing if Sprite is null.
class SpriteRenderer : public Renderer {
public:
  Ref<const Engine::Sprite> Sprite;
  ::Color Color;
  Ref<const Engine::Material> Material;  // May be shared with other renderers. Null for the default material.
  // Returns a material that only this renderer uses. If necessary, replaces Material with a copy first.
  Engine::Material& OwnMaterial();
  Vector2 Size;  // 0 for the sprite's own size. Otherwise the sprite is stretched, but not its Border.

  float Bend = 0;  // How far the top leans to the right, relative to the height. The bottom stays in place.

  Rect LocalBounds() const;
  Rect WorldBounds() const override;
  void Draw(Painter& painter, const Camera& camera) override;
  // Draws the sprite in `color` instead of Color. SpriteMask passes an opaque colour, because a mask doesn't depend on
  // the transparency of this renderer.
  virtual void DrawTinted(Painter& painter, ::Color color) const;

  FIELDS(Sprite, Color, Layer, Order, Material, Size, Bend, OutsideMasks)

private:
  void DrawBent(Painter& painter, ::Color color) const;
  std::unique_ptr<Engine::Material> ownMaterial;
};

// Hides renderers with OutsideMasks wherever the mask's sprite is more opaque than AlphaCutOff. If the object also has
// a SpriteRenderer with this sprite, the mask has the same size and shape.
class SpriteMask final : public Component {
public:
  Ref<const Engine::Sprite> Sprite;
  float AlphaCutOff = 0.5f;
  // If true, the mask only affects renderers between the back and front values below, inclusive.
  bool HasRange = false;
  SortingLayer BackLayer = SortingLayer::Default;
  int BackOrder = 0;
  SortingLayer FrontLayer = SortingLayer::Default;
  int FrontOrder = 0;

  bool AppliesTo(const Renderer& renderer) const;
  void Draw(Painter& painter) const;
  void Enabled() override;
  void Disabled() override;

  FIELDS(Sprite, AlphaCutOff, HasRange, BackLayer, BackOrder, FrontLayer, FrontOrder)
};

}  // namespace Engine
