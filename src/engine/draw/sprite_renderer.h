#pragma once

#include <memory>

#include "engine/draw/renderer.h"

namespace Engine {

// Shows a picture in the world. None shows nothing.
class SpriteRenderer : public Renderer {
public:
  Ref<const Engine::Sprite> Sprite;
  ::Color Color;
  Ref<const Engine::Material> Material;  // Shared with others. None is the usual one.
  Engine::Material& OwnMaterial();       // A copy for this one alone, from the first call on.
  Vector2 Size;                          // 0 is the picture's own; else it is stretched, its Border kept.

  float Bend = 0;  // How far its top leans over, in parts of its height; the foot stands.

  Rect LocalBounds() const;
  Rect WorldBounds() const override;
  void Draw(Painter& painter, const Camera& camera) override;
  virtual void DrawTinted(Painter& painter, ::Color color) const;  // For masks, which are as opaque as the picture.

  FIELDS(Sprite, Color, Layer, Order, Material, Size, Bend, OutsideMasks)

private:
  void DrawBent(Painter& painter, ::Color color) const;
  std::unique_ptr<Engine::Material> own;
};

// Cuts holes into renderers that show only outside masks: where its picture is more opaque than the cut-off. Beside a
// SpriteRenderer it has that one's shape.
class SpriteMask final : public Component {
public:
  Ref<const Engine::Sprite> Sprite;
  float AlphaCutOff = 0.5f;
  bool HasRange = false;  // Whether it works only on these, the first and the last included.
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
