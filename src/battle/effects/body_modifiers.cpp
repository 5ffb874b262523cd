#include "battle/effects/body_modifiers.h"

#include <algorithm>
#include <cmath>

#include "battle/effects/effect_manager.h"
#include "figure/bar.h"
#include "figure/visual.h"

namespace App::Vis {

// Limits the combined size, so that many hits at once don't stretch a body across the screen. A single effect can
// exceed the limits.
static float CombineScales(float a, float b) {
  constexpr float minScale = 0.6f, maxScale = 1.7f;
  return std::clamp(a * b, std::min({minScale, a, b}), std::max({maxScale, a, b}));
}

void BodyModifiers::Add(Visual& body, const Modifier& modifier) {
  auto found = std::ranges::find_if(
      modifiedBodies, [&](const ModifiedBody& modified) { return modified.Body == &body && modified.Id == body.Id; });
  ModifiedBody& modified =
      found == modifiedBodies.end() ? modifiedBodies.emplace_back(ModifiedBody{.Body = &body, .Id = body.Id}) : *found;
  if (!modified.IsRequested) modified.Combined = {};
  modified.IsRequested = true;
  modified.Combined.Color = modified.Combined.Color * modifier.Color;
  modified.Combined.Size = {CombineScales(modified.Combined.Size.x, modifier.Size.x),
                            CombineScales(modified.Combined.Size.y, modifier.Size.y)};
  modified.Combined.Offset += modifier.Offset;
  modified.Combined.Bar = std::max(modified.Combined.Bar, modifier.Bar);
}

void BodyModifiers::Apply() {
  for (ModifiedBody& modified : modifiedBodies) {
    if (!modified.Body || !modified.Body->IsActive() || modified.Body->Id != modified.Id) continue;
    if (!modified.IsRequested) modified.Combined = {};
    // SetAlpha also fades the shadow.
    if (modified.Combined.Color.a != modified.Applied.Color.a)
      modified.Body->CommonReset.SetAlpha(modified.Combined.Color.a);
    if (modified.Combined.Color != modified.Applied.Color) modified.Body->CommonReset.SetColor(modified.Combined.Color);
    if (modified.Combined.Size != modified.Applied.Size || modified.Combined.Offset != modified.Applied.Offset)
      modified.Body->SetBodyTransform(modified.Combined.Size, modified.Combined.Offset);
    if (Ref<Bar> bar = modified.Combined.Bar != modified.Applied.Bar ? modified.Body->GetAddon<Bar>() : nullptr)
      bar->Height = modified.Combined.Bar;
    modified.Applied = modified.Combined;
  }
  std::erase_if(modifiedBodies, [](const ModifiedBody& modified) { return !modified.IsRequested; });
  for (ModifiedBody& modified : modifiedBodies) modified.IsRequested = false;
}

void BodyModifierEffect::Update(BaseEffect& effect, float seconds) {
  constexpr float maxDelayOfDeath = 1;
  Ref<Visual> body = effect.AttachedBody();
  if (!body) return;
  wasDead |= body->IsDead();
  if (ShouldEndOnRevival && !body->IsDead() && (wasDead || seconds > maxDelayOfDeath)) return effect.Finish();
  // Returns the current time within a curve of this length.
  auto timeWithin = [&](float length) {
    bool isRepeated = LoopSeconds > 0 && length >= LoopSeconds;
    return isRepeated ? std::fmod(seconds, LoopSeconds) : seconds;
  };
  auto valueAt = [&](const Engine::Curve& curve, float defaultValue) {
    return curve.Keys.empty() ? defaultValue : curve.At(timeWithin(curve.Length()));
  };
  float colorLength = Color.Keys.empty() ? 0 : Color.Keys.back().first;
  BodyModifiers::Modifier modifier{.Color = Color.At(timeWithin(colorLength)),
                                   .Size = {valueAt(CurveX, 1), valueAt(CurveY, 1)},
                                   .Offset = {valueAt(PosCurveX, 0), valueAt(PosCurveY, 0)},
                                   .Bar = Bar};
  modifier.Color.a *= valueAt(Alpha, 1);
  if (effect.IsImpact) modifier.Offset.x = -modifier.Offset.x;
  effect.Manager().Modifiers.Add(*body, modifier);
}

void FlipEffect::Run(BaseEffect& effect) {
  if (Ref<Visual> body = effect.AttachedBody()) body->SetSideFlipped(true);
}

void FlipEffect::Finish(BaseEffect& effect) {
  if (Ref<Visual> body = effect.AttachedBody()) body->SetSideFlipped(false);
}

}  // namespace App::Vis
