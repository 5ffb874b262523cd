#pragma once

#include <vector>

#include "engine/draw/material.h"
#include "engine/draw/particles.h"
#include "engine/draw/sprite_renderer.h"

namespace App::Vis {

// All pictures of a body as they are by nature. Effects tint, fade and enlarge a body through this, and whatever they
// leave behind is undone before the body comes back.
class CommonSpriteData {
public:
  void Add(const Ref<Engine::Object>& object);  // All that is below, hidden things too.
  void UpdateOriginalColors();                  // As they are now is their nature: the body was dressed.
  void Reset();

  void SetColor(Color color);    // Times the natural ones; white is as by nature.
  void SetAlpha(float alpha);    // The same for how much they cover.
  void SetMaterial(Ref<const Engine::Material> material);

  struct Picture {
    Ref<Engine::SpriteRenderer> Renderer;
    Color OriginalColor;
    int OriginalOrder = 0;
    Ref<const Engine::Material> OriginalMaterial;
  };
  std::vector<Picture> Sprites;

private:
  struct Emitter {
    Ref<Engine::ParticleSystem> Particles;
    bool WasEmitting = false;
  };
  struct Size {
    Ref<Engine::Object> Of;
    Vector3 Original;
  };
  std::vector<Emitter> emitters;
  std::vector<Size> sizes;
  Ref<Engine::Animator> animator;
};

}  // namespace App::Vis
