#pragma once

#include <string>
#include <utility>
#include <vector>

#include "engine/core/reference.h"
#include "engine/draw/particles.h"
#include "engine/draw/sprite_renderer.h"

namespace App::Vis {

// Shows one of several sprites, for example to make a face blink. Animation clips change SpriteIndex, whose integer
// part selects the sprite. A null entry in the list shows nothing.
class SpriteSwapper final : public Engine::Component {
public:
  float DefaultSpriteIndex = 0;
  float SpriteIndex = 0;
  std::vector<Ref<const Engine::Sprite>> Sprites;
  FIELDS(DefaultSpriteIndex, SpriteIndex, Sprites)

  void SetSprite(float index);                        // Ignored if the index is out of range.
  void Reset() { SpriteIndex = DefaultSpriteIndex; }  // Takes effect next frame.
  void RestoreOriginalSprite() { Reset(); }
  int CurrentIndex() const { return currentIndex; }
  bool HasSprite(const Ref<const Engine::Sprite>& sprite) const;
  bool Equal(const SpriteSwapper& other) const { return Sprites == other.Sprites; }

  void Created() override;
  void Frame() override { SetSprite(SpriteIndex); }

private:
  int currentIndex = -1;
  Ref<Engine::SpriteRenderer> cachedRenderer;
};

// Provides the current sprite of its object, for code that needs the object's shape.
class SpriteMesh final : public Engine::Component {
public:
  Ref<const Engine::Sprite> Sprite() const {
    Ref<Engine::SpriteRenderer> renderer = Get<Engine::SpriteRenderer>();
    return renderer ? renderer->Sprite : nullptr;
  }
};

// Destroys its object after a number of frames.
class DestroyAfterTicks final : public Engine::Component {
public:
  int Ticks = 300;
  FIELDS(Ticks)
  void Frame() override;

private:
  int currentTicks = 0;
};

// Removes its object when all its particle systems have finished: returns it to its pool, or destroys it if it doesn't
// belong to a pool.
class DestroyOnFinishParticle final : public Engine::Component {
public:
  void Created() override;
  void Frame() override;

private:
  std::vector<Ref<Engine::ParticleSystem>> particleSystems;
};

// Switches a unit between its normal parts and those of a skin. For example, with the suffix "_gold", "Head_gold"
// replaces "Head". The active part always gets the name without the suffix, because animation clips and effects look it
// up by that name.
class Skinable final : public Engine::Component {
public:
  std::string SkinSuffix;
  FIELDS(SkinSuffix)
  void Apply(bool skinOn);
  void Created() override;

private:
  using Part = std::pair<std::string, Ref<Engine::Object>>;
  static void SetPartsActive(const std::vector<Part>& parts, bool active);
  std::vector<Part> skinParts, originalParts;
};

}  // namespace App::Vis
