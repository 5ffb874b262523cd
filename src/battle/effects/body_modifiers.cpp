#include "battle/effects/body_modifiers.h"

#include <algorithm>
#include <cmath>

#include "battle/effects/effect_manager.h"
#include "figure/bar.h"
#include "figure/visual.h"

namespace App::Vis {

// Limits the combined size, so that many hits at once don't stretch a body across the screen. A single effect can
// exceed the limits.
static float CombineScales(float one, float other) {
  constexpr float least = 0.6f, most = 1.7f;
  return std::clamp(one * other, std::min({least, one, other}), std::max({most, one, other}));
}

void BodyModifiers::Add(Visual& body, const Modifier& modifier) {
  auto found = std::ranges::find_if(
      modifiedBodies, [&](const ModifiedBody& modified) { return modified.Body == &body && modified.Id == body.Id; });
  ModifiedBody& modified =
      found == modifiedBodies.end() ? modifiedBodies.emplace_back(ModifiedBody{.Body = &body, .Id = body.Id}) : *found;
  if (!modified.IsRequested) modified.Now = {};
  modified.IsRequested = true;
  modified.Now.Color = modified.Now.Color * modifier.Color;
  modified.Now.Size = {CombineScales(modified.Now.Size.x, modifier.Size.x),
                       CombineScales(modified.Now.Size.y, modifier.Size.y)};
  modified.Now.Offset += modifier.Offset;
  modified.Now.Bar = std::max(modified.Now.Bar, modifier.Bar);
}

void BodyModifiers::Show() {
  for (ModifiedBody& modified : modifiedBodies) {
    if (!modified.Body || !modified.Body->IsActive() || modified.Body->Id != modified.Id) continue;
    if (!modified.IsRequested) modified.Now = {};
    // SetAlpha also fades the shadow.
    if (modified.Now.Color.a != modified.Applied.Color.a) modified.Body->CommonReset.SetAlpha(modified.Now.Color.a);
    if (modified.Now.Color != modified.Applied.Color) modified.Body->CommonReset.SetColor(modified.Now.Color);
    if (modified.Now.Size != modified.Applied.Size || modified.Now.Offset != modified.Applied.Offset)
      modified.Body->SetBodyTransform(modified.Now.Size, modified.Now.Offset);
    if (Ref<Bar> bar = modified.Now.Bar != modified.Applied.Bar ? modified.Body->GetAddon<Bar>() : nullptr)
      bar->Height = modified.Now.Bar;
    modified.Applied = modified.Now;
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
  auto valueAt = [&](const Engine::Curve& curve, float defaultValue) {
    if (curve.Keys.empty()) return defaultValue;
    return curve.At(LoopSeconds > 0 && curve.Length() >= LoopSeconds ? std::fmod(seconds, LoopSeconds) : seconds);
  };
  bool isPulsing = LoopSeconds > 0 && !Color.Keys.empty() && Color.Keys.back().first >= LoopSeconds;
  BodyModifiers::Modifier modifier{.Color = Color.At(isPulsing ? std::fmod(seconds, LoopSeconds) : seconds),
                                   .Size = {valueAt(CurveX, 1), valueAt(CurveY, 1)},
                                   .Offset = {valueAt(PosCurveX, 0), valueAt(PosCurveY, 0)},
                                   .Bar = Bar};
  modifier.Color.a *= valueAt(Alpha, 1);
  if (effect.IsImpact) modifier.Offset.x = -modifier.Offset.x;
  effect.Manager().Modifiers.Add(*body, modifier);
}

void FlipEffect::Run(BaseEffect& effect) {
  if (Ref<Visual> body = effect.AttachedBody()) body->ChangeSides(true);
}

void FlipEffect::Finish(BaseEffect& effect) {
  if (Ref<Visual> body = effect.AttachedBody()) body->ChangeSides(false);
}

}  // namespace App::Vis
