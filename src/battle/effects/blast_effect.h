#pragma once

#include <vector>

#include "battle/effects/base_effect.h"

namespace App::Vis {

// An explosion that throws bodies into the air if they lose health near it at that moment. Only their visible bodies
// move, not the units in the simulation.
class BlastEffect final : public EffectComponent {
public:
  float Start = 0;
  float Height = 1;       // How high a body of normal weight flies.
  float Reach = 1;        // The range of the explosion, before the effect is scaled.
  bool IsForAll = false;  // Throws all living bodies but the effect's own, even undamaged ones.
  FIELDS(Start, Height, Reach, IsForAll)

  void Run(BaseEffect&) override { thrown.clear(); }
  void Update(BaseEffect& effect, float seconds) override;

private:
  std::vector<int> thrown;
};

// Shows a word on the battlefield, such as "Critical!" after a critical hit. Skipped if another word has appeared
// shortly before.
class WordEffect final : public EffectComponent {
public:
  std::string Text;  // The text's key.
  FIELDS(Text)

  void Run(BaseEffect& effect) override;
  void Update(BaseEffect& effect, float seconds) override;

private:
  bool isShown = false;
};

}  // namespace App::Vis
