#pragma once

#include <vector>

#include "engine/draw/particles.h"
#include "engine/draw/sprite_renderer.h"
#include "motion/sprite_swapper.h"

namespace App::Vis {

// Stores a body's original look. Effects use this class to tint and fade the body. Before the body is reused, `Reset`
// restores its colours, materials, sorting orders, sprites, particles and size.
class CommonSpriteData {
public:
  // The highest sorting order of shadows and rings on the ground. They are drawn above the lane and below all bodies.
  static constexpr int GroundOrder = -30000;

  // Adds all renderers of the object and its children, including inactive ones.
  void Add(const Ref<Engine::Object>& object);
  // Stores the current colours as the original ones. Call this after changing a summoner's clothes.
  void UpdateOriginalColors();
  void Reset();

  void SetColor(Color color);  // Multiplied by the original colours, so white restores them.
  void SetAlpha(float alpha);  // Multiplied by the original alpha. Also applies to shadows and rings.
  void SetMaterial(Ref<const Engine::Material> material);
  void ResetMaterials();

  struct SpriteState {
    Ref<Engine::SpriteRenderer> Renderer;
    Color OriginalColor;
    Ref<const Engine::Material> OriginalMaterial;
  };
  std::vector<SpriteState> Sprites;  // All sprites except the shadows and rings on the ground.
  std::vector<Ref<SpriteSwapper>> SpriteSwappers;

private:
  template <class Thing, class Value>
  struct Original {
    Ref<Thing> Target;
    Value OriginalValue;
  };
  std::vector<SpriteState> groundSprites;
  std::vector<Original<Engine::Renderer, int>> originalOrders;
  std::vector<Original<Engine::ParticleSystem, bool>> originalEmission;
  std::vector<Original<Engine::Object, Vector3>> originalScales;
};

}  // namespace App::Vis
