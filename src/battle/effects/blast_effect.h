#pragma once

#include <vector>

#include "battle/effects/base_effect.h"
#include "engine/draw/particles.h"

namespace App::Vis {

// An explosion. Throws nearby bodies into the air if they lose health at that moment. Their positions in the simulation
// don't change.
class BlastEffect final : public EffectComponent {
public:
  float Start = 0;        // Seconds from the start of the effect to the explosion.
  float Height = 1;       // How high a body of normal weight flies.
  float Reach = 1;        // The range of the explosion, before the effect is scaled.
  bool IsForAll = false;  // Throws all living bodies except the effect's own, even undamaged ones.
  FIELDS(Start, Height, Reach, IsForAll)

  void Run(BaseEffect&) override { thrownBodyIds.clear(); }
  void Update(BaseEffect& effect, float elapsed) override;

private:
  std::vector<int> thrownBodyIds;
};

// Shows a word on the battlefield, such as "Critical!" after a critical hit. Skipped if another word has just appeared.
// A word shouted by a summoner is never skipped, and replaces all others.
class WordEffect final : public EffectComponent {
public:
  std::string Text;                // The text key.
  bool ShouldWaitForPass = false;  // Delays the word until the body first runs past an opponent.
  // An optional speech bubble, which is resized to fit the text, and its tail.
  Ref<Engine::SpriteRenderer> Bubble, Tail;
  FIELDS(Text, ShouldWaitForPass, Bubble, Tail)

  void Run(BaseEffect& effect) override;
  void Update(BaseEffect& effect, float elapsed) override;

private:
  void Show(BaseEffect& effect, float elapsed);
  void Hide();
  void PlaceBubble(const BaseEffect& effect, const Rect& view);
  bool isWaiting = false, isShown = false, isSummonerShouting = false;
  float startTime = 0;
};

// Emits the effect's particles only while its body is walking.
class WalkEffect final : public EffectComponent {
public:
  void Created() override;
  void Update(BaseEffect& effect, float elapsed) override;

private:
  std::vector<Ref<Engine::ParticleSystem>> particles;
};

}  // namespace App::Vis
