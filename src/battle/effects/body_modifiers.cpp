#include "battle/effects/body_modifiers.h"

#include <algorithm>
#include <cmath>

#include "battle/effects/effect_manager.h"
#include "figure/bar.h"
#include "figure/visual.h"

namespace App::Vis {

// Limits the combined size, so that many hits at once don't stretch a body across the screen. A single effect can
// exceed the limits.
static float Together(float one, float other) {
  constexpr float least = 0.6f, most = 1.7f;
  return std::clamp(one * other, std::min({least, one, other}), std::max({most, one, other}));
}

void BodyModifiers::Add(Visual& body, const Modifier& look) {
  auto found = std::ranges::find_if(modifiedBodies,
                                    [&](const ModifiedBody& one) { return one.Body == &body && one.Id == body.Id; });
  ModifiedBody& one =
      found == modifiedBodies.end() ? modifiedBodies.emplace_back(ModifiedBody{.Body = &body, .Id = body.Id}) : *found;
  if (!one.IsRequested) one.Now = {};
  one.IsRequested = true;
  one.Now.Color = one.Now.Color * look.Color;
  one.Now.Size = {Together(one.Now.Size.x, look.Size.x), Together(one.Now.Size.y, look.Size.y)};
  one.Now.Offset += look.Offset;
  one.Now.Bar = std::max(one.Now.Bar, look.Bar);
}

void BodyModifiers::Show() {
  for (ModifiedBody& one : modifiedBodies) {
    if (!one.Body || !one.Body->IsActive() || one.Body->Id != one.Id) continue;
    if (!one.IsRequested) one.Now = {};
    // SetAlpha also fades the shadow.
    if (one.Now.Color.a != one.Applied.Color.a) one.Body->CommonReset.SetAlpha(one.Now.Color.a);
    if (one.Now.Color != one.Applied.Color) one.Body->CommonReset.SetColor(one.Now.Color);
    if (one.Now.Size != one.Applied.Size || one.Now.Offset != one.Applied.Offset)
      one.Body->SetBodyTransform(one.Now.Size, one.Now.Offset);
    if (Ref<Bar> bar = one.Now.Bar != one.Applied.Bar ? one.Body->GetAddon<Bar>() : nullptr) bar->Height = one.Now.Bar;
    one.Applied = one.Now;
  }
  std::erase_if(modifiedBodies, [](const ModifiedBody& one) { return !one.IsRequested; });
  for (ModifiedBody& one : modifiedBodies) one.IsRequested = false;
}

void BodyModifierEffect::Update(BaseEffect& effect, float seconds) {
  constexpr float mayFallYet = 1;
  Ref<Visual> body = effect.AttachedBody();
  if (!body) return;
  wasDead |= body->IsDead();
  if (ShouldEndOnRevival && !body->IsDead() && (wasDead || seconds > mayFallYet)) return effect.Finish();
  auto at = [&](const Engine::Curve& curve, float otherwise) {
    if (curve.Keys.empty()) return otherwise;
    return curve.At(LoopSeconds > 0 && curve.Length() >= LoopSeconds ? std::fmod(seconds, LoopSeconds) : seconds);
  };
  bool isPulsing = LoopSeconds > 0 && !Color.Keys.empty() && Color.Keys.back().first >= LoopSeconds;
  BodyModifiers::Modifier look{.Color = Color.At(isPulsing ? std::fmod(seconds, LoopSeconds) : seconds),
                               .Size = {at(CurveX, 1), at(CurveY, 1)},
                               .Offset = {at(PosCurveX, 0), at(PosCurveY, 0)},
                               .Bar = Bar};
  look.Color.a *= at(Alpha, 1);
  if (effect.IsImpact) look.Offset.x = -look.Offset.x;
  effect.Manager().Modifiers.Add(*body, look);
}

void FlipEffect::Run(BaseEffect& effect) {
  if (Ref<Visual> body = effect.AttachedBody()) body->ChangeSides(true);
}

void FlipEffect::Finish(BaseEffect& effect) {
  if (Ref<Visual> body = effect.AttachedBody()) body->ChangeSides(false);
}

}  // namespace App::Vis
