#pragma once

#include <vector>

#include "battle/effects/base_effect.h"
#include "engine/core/curve.h"
#include "engine/draw/gradient.h"

namespace App::Vis {

// What all effects together make of the bodies: each can colour, fade, squash and lift whoever wears it. When none does
// any longer, the body is as it was by nature.
class BodyModifiers {
public:
  struct Modifier {
    ::Color Color;  // Times its own.
    Vector2 Size = {1, 1};
    Vector2 Offset;
    float Bar = 0;  // So high above the ground is its health bar; 0 is above its head.
    bool operator==(const Modifier&) const = default;
  };
  void Add(Visual& body, const Modifier& look);  // For this frame.
  void Show();                                   // All that was added since the last time.

private:
  struct ModifiedBody {
    Ref<Visual> Body;
    int Id = 0;  // The same body can be back as somebody else.
    Modifier Now, Applied;
    bool IsRequested = false;
  };
  std::vector<ModifiedBody> modifiedBodies;
};

// Does it, second by second.
class BodyModifierEffect final : public EffectComponent {
public:
  Engine::Gradient Color;  // By seconds.
  Engine::Curve Alpha;
  Engine::Curve CurveX, CurveY;        // Its size...
  Engine::Curve PosCurveX, PosCurveY;  // ... and place, forwards and up.
  float LoopSeconds = 0;               // After so many seconds it begins anew. What ends earlier comes once.
  float Bar = 0;
  bool ShouldEndOnRevival = false;  // The fallen keep the look. One that rises again ends it.
  FIELDS(Color, Alpha, CurveX, CurveY, PosCurveX, PosCurveY, LoopSeconds, Bar, ShouldEndOnRevival)
  void Run(BaseEffect&) override { wasDead = false; }
  void Update(BaseEffect& effect, float seconds) override;

private:
  bool wasDead = false;
};

// The body fights for the other side: it looks that way and has its colours.
class FlipEffect final : public EffectComponent {
public:
  void Run(BaseEffect& effect) override;
  void Finish(BaseEffect& effect) override;
};

}  // namespace App::Vis
