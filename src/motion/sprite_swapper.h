#pragma once

#include <string>
#include <utility>
#include <vector>

#include "engine/core/reference.h"
#include "engine/draw/particles.h"
#include "engine/draw/sprite_renderer.h"

namespace App::Vis {

// Shows one of several pictures: a face that blinks, a mouth that shouts. Clips move its index, and the picture changes
// at each whole number. An empty place in the list shows nothing.
class SpriteSwapper final : public Engine::Component {
public:
  float DefaultSpriteIndex = 0;
  float SpriteIndex = 0;
  std::vector<Ref<const Engine::Sprite>> Sprites;
  FIELDS(DefaultSpriteIndex, SpriteIndex, Sprites)

  void SetSprite(float index);                        // Beyond the list nothing changes.
  void Reset() { SpriteIndex = DefaultSpriteIndex; }  // To be seen from the next frame on.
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

// Says which picture stands here, to whoever shapes something after it.
class SpriteMesh final : public Engine::Component {
public:
  Ref<const Engine::Sprite> Sprite() const {
    Ref<Engine::SpriteRenderer> renderer = Get<Engine::SpriteRenderer>();
    return renderer ? renderer->Sprite : nullptr;
  }
};

// Ends its object after so many frames.
class DestroyAfterTicks final : public Engine::Component {
public:
  int Ticks = 300;
  FIELDS(Ticks)
  void Frame() override;

private:
  int currentTicks = 0;
};

// Gives its object back once all its particles are gone.
class DestroyOnFinishParticle final : public Engine::Component {
public:
  void Created() override;
  void Frame() override;

private:
  std::vector<Ref<Engine::ParticleSystem>> particleSystems;
};

// Changes a figure between its usual parts and those of a skin: "Head" and "Head_gold" with the suffix "_gold". The one
// that is worn has the plain name, by which clips and effects find it.
class Skinable final : public Engine::Component {
public:
  std::string SkinSuffix;
  FIELDS(SkinSuffix)
  void Apply(bool skinOn);
  void Created() override;

private:
  using Part = std::pair<std::string, Ref<Engine::Object>>;
  static void SetPartsActive(const std::vector<Part>& parts, bool on);
  std::vector<Part> skinParts, originalParts;
};

}  // namespace App::Vis
