#pragma once

#include <vector>

#include "battle/effects/base_effect.h"
#include "engine/core/curve.h"
#include "engine/draw/gradient.h"

namespace App::Vis {

// Combines all effects that change a body's colour, alpha, size or position. When none are left, restores the body's
// normal appearance.
class BodyModifiers {
public:
  struct Modifier {
    ::Color Color;  // Multiplies the body's own colours.
    Vector2 Size = {1, 1};
    Vector2 Offset;
    float Bar = 0;  // The maximum height of the health bar above the ground, or 0 for no limit.
    bool operator==(const Modifier&) const = default;
  };
  void Add(Visual& body, const Modifier& modifier);  // Only applies to the current frame.
  void Apply();                                      // Applies everything that was added since the last call.

private:
  struct ModifiedBody {
    Ref<Visual> Body;
    int Id = 0;  // The ID that the body had when it was modified. A different ID means that it has been reused.
    Modifier Combined, Applied;
    bool IsRequested = false;
  };
  std::vector<ModifiedBody> modifiedBodies;
};

// Animates the body's appearance using curves.
class BodyModifierEffect final : public EffectComponent {
public:
  Engine::Gradient Color;  // The keys of the gradient and of the curves are in seconds.
  Engine::Curve Alpha;
  Engine::Curve CurveX, CurveY;        // Scale factors for the width and the height.
  Engine::Curve PosCurveX, PosCurveY;  // The offset forwards and upwards.
  float LoopSeconds = 0;  // Repeats all curves that are at least this long. Shorter ones are only played once.
  float Bar = 0;
  // For effects on dead units. Ends the effect if the unit is revived, or if it is still alive after a second.
  bool ShouldEndOnRevival = false;
  FIELDS(Color, Alpha, CurveX, CurveY, PosCurveX, PosCurveY, LoopSeconds, Bar, ShouldEndOnRevival)
  void Run(BaseEffect&) override { wasDead = false; }
  void Update(BaseEffect& effect, float elapsed) override;

private:
  bool wasDead = false;
};

// Makes a unit look as if it's fighting for the other side: it turns round, and its ring takes on that side's colour.
class FlipEffect final : public EffectComponent {
public:
  void Run(BaseEffect& effect) override;
  void Finish(BaseEffect& effect) override;
};

}  // namespace App::Vis
