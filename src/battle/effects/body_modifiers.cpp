#include "battle/effects/body_modifiers.h"

#include <algorithm>
#include <cmath>

#include "battle/effects/effect_manager.h"
#include "figure/bar.h"
#include "figure/visual.h"

namespace App::Vis {

// Limits the combined scale, so that many simultaneous hits don't stretch a body across the screen. A single effect can
// still exceed the limits.
static float CombineScales(float a, float b) {
  constexpr float minScale = 0.6f, maxScale = 1.7f;
  return std::clamp(a * b, std::min({minScale, a, b}), std::max({maxScale, a, b}));
}

void BodyModifiers::Add(Visual& body, const Modifier& modifier) {
  auto found = std::ranges::find_if(modifiedBodies, [&](const ModifiedBody& modifiedBody) {
    return modifiedBody.Body == &body && modifiedBody.Id == body.Id;
  });
  ModifiedBody& modifiedBody =
      found == modifiedBodies.end() ? modifiedBodies.emplace_back(ModifiedBody{.Body = &body, .Id = body.Id}) : *found;
  Modifier& combined = modifiedBody.Combined;
  if (!modifiedBody.IsRequested) combined = {};  // The first modifier this frame.
  modifiedBody.IsRequested = true;
  combined.Color = combined.Color * modifier.Color;
  combined.Size = {CombineScales(combined.Size.x, modifier.Size.x), CombineScales(combined.Size.y, modifier.Size.y)};
  combined.Offset += modifier.Offset;
  combined.Bar = std::max(combined.Bar, modifier.Bar);  // The maximum height of the health bar, or 0 for no limit.
}

void BodyModifiers::Apply() {
  for (ModifiedBody& modifiedBody : modifiedBodies) {
    if (!modifiedBody.Body || !modifiedBody.Body->IsActive() || modifiedBody.Body->Id != modifiedBody.Id) continue;
    if (!modifiedBody.IsRequested) modifiedBody.Combined = {};  // No effects are left: restore the normal appearance.
    Visual& body = *modifiedBody.Body;
    const Modifier& combined = modifiedBody.Combined;
    const Modifier& applied = modifiedBody.Applied;
    // SetAlpha also fades the shadow, which SetColor doesn't change.
    if (combined.Color.a != applied.Color.a) body.CommonReset.SetAlpha(combined.Color.a);
    if (combined.Color != applied.Color) body.CommonReset.SetColor(combined.Color);
    bool hasMoved = combined.Size != applied.Size || combined.Offset != applied.Offset;
    if (hasMoved) body.SetBodyTransform(combined.Size, combined.Offset);
    Ref<Bar> bar = combined.Bar != applied.Bar ? body.GetAddon<Bar>() : nullptr;
    if (bar) bar->Height = combined.Bar;
    modifiedBody.Applied = modifiedBody.Combined;
  }
  std::erase_if(modifiedBodies, [](const ModifiedBody& modifiedBody) { return !modifiedBody.IsRequested; });
  for (ModifiedBody& modifiedBody : modifiedBodies) modifiedBody.IsRequested = false;
}

void BodyModifierEffect::Update(BaseEffect& effect, float elapsed) {
  constexpr float maxDelayOfDeath = 1;  // Seconds. The effect can start before the unit is dead.
  Ref<Visual> body = effect.AttachedBody();
  if (!body) return;
  wasDead |= body->IsDead();
  if (ShouldEndOnRevival && !body->IsDead() && (wasDead || elapsed > maxDelayOfDeath)) return effect.Finish();
  // Returns the time at which to evaluate a curve of this length.
  auto getTimeWithin = [&](float length) {
    bool isRepeated = LoopSeconds > 0 && length >= LoopSeconds;  // Shorter curves are only played once.
    return isRepeated ? std::fmod(elapsed, LoopSeconds) : elapsed;
  };
  auto getValue = [&](const Engine::Curve& curve, float defaultValue) {
    return curve.Keys.empty() ? defaultValue : curve.At(getTimeWithin(curve.Length()));
  };
  float colorLength = Color.Keys.empty() ? 0 : Color.Keys.back().first;
  BodyModifiers::Modifier modifier{.Color = Color.At(getTimeWithin(colorLength)),
                                   .Size = {getValue(CurveX, 1), getValue(CurveY, 1)},
                                   .Offset = {getValue(PosCurveX, 0), getValue(PosCurveY, 0)},
                                   .Bar = Bar};
  modifier.Color.a *= getValue(Alpha, 1);
  if (effect.IsImpact) modifier.Offset.x = -modifier.Offset.x;  // A hit pushes the unit back.
  effect.Manager().Modifiers.Add(*body, modifier);
}

void FlipEffect::Run(BaseEffect& effect) {
  if (Ref<Visual> body = effect.AttachedBody()) body->SetSideFlipped(true);
}

void FlipEffect::Finish(BaseEffect& effect) {
  if (Ref<Visual> body = effect.AttachedBody()) body->SetSideFlipped(false);
}

}  // namespace App::Vis
