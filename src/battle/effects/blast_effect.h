#pragma once

#include <vector>

#include "battle/effects/base_effect.h"

namespace App::Vis {

// Something bursts: whoever loses health near it at that moment is thrown through the air. Only the picture is; the
// battle goes on below.
class BlastEffect final : public EffectComponent {
public:
  float Start = 0;
  float Height = 1;       // So high fly those of usual weight.
  float Reach = 1;        // As far as it was drawn.
  bool IsForAll = false;  // Also who isn't hurt: the ground shakes.
  FIELDS(Start, Height, Reach, IsForAll)

  void Run(BaseEffect&) override { thrown.clear(); }
  void Update(BaseEffect& effect, float seconds) override;

private:
  std::vector<int> thrown;
};

// The word that goes with a great moment. There is never a second one beside it.
class WordEffect final : public EffectComponent {
public:
  std::string Text;  // Its key.
  FIELDS(Text)

  void Run(BaseEffect& effect) override;
  void Update(BaseEffect& effect, float seconds) override;

private:
  bool isShown = false;
};

}  // namespace App::Vis
