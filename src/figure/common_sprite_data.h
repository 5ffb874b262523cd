#pragma once

#include <vector>

#include "engine/draw/particles.h"
#include "engine/draw/sprite_renderer.h"
#include "motion/sprite_swapper.h"

namespace App::Vis {

// How a body looks by nature. Effects tint, fade and enlarge it through this, and whatever they leave behind is undone
// before the body comes back.
class CommonSpriteData {
public:
  // Shadows and rings lie there: above the lane and below all bodies, whoever stands in front.
  static constexpr int GroundOrder = -30000;

  void Add(const Ref<Engine::Object>& object);  // All that is on it and below, hidden things too.
  void UpdateOriginalColors();                  // As they are now is their nature: the body was dressed.
  void Reset();

  void SetColor(Color color);  // Times the natural ones: white is as by nature.
  void SetAlpha(float alpha);  // The same for how much they cover.
  void SetMaterial(Ref<const Engine::Material> material);
  void ResetMaterials();

  struct Picture {
    Ref<Engine::SpriteRenderer> Renderer;
    Color OriginalColor;
    Ref<const Engine::Material> OriginalMaterial;
  };
  std::vector<Picture> Sprites;  // Without what lies on the ground.
  std::vector<Ref<SpriteSwapper>> SpriteSwappers;

private:
  template <class Thing, class Value>
  struct Original {
    Ref<Thing> Target;
    Value OriginalValue;
  };
  std::vector<Picture> ground;
  std::vector<Original<Engine::Renderer, int>> orders;
  std::vector<Original<Engine::ParticleSystem, bool>> emitters;
  std::vector<Original<Engine::Object, Vector3>> sizes;
};

}  // namespace App::Vis
