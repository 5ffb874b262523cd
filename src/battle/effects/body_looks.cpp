/*
 * Merges the looks that effects request for a body into one, then applies only what has changed.
 * BodyLook::Update samples its curves and passes the result to Add, and Show later applies the sum
 * of these requests and clears them, so it has to come after the Add calls of a frame. FlipEffect
 * works apart from this: it changes the wearer's side in Run and back in Finish.
 */
#include "battle/effects/body_looks.h"

#include <algorithm>
#include <cmath>

#include "battle/effects/effect_manager.h"
#include "figure/bar.h"
#include "figure/visual.h"

namespace App::Vis {

// Many great blows at once don't stretch a body across the screen. One alone may go further.
static float Together(float one, float other) {
  constexpr float least = 0.6f, most = 1.7f;
  // Two scales of 1.5 give 2.25, which is cut to 1.7, but 2 combined with 1 stays 2, because the
  // larger input widens the limit.
  return std::clamp(one * other, std::min({least, one, other}), std::max({most, one, other}));
}

void BodyLooks::Add(Visual& body, const Look& look) {
  auto found = std::ranges::find_if(worn, [&](const Worn& one) { return one.Body == &body && one.Id == body.Id; });
  Worn& one = found == worn.end() ? worn.emplace_back(Worn{.Body = &body, .Id = body.Id}) : *found;
  // The first look since the last Show starts from the defaults, and later ones are combined with
  // it.
  if (!one.IsAsked) one.Now = {};
  one.IsAsked = true;
  one.Now.Color = one.Now.Color * look.Color;
  one.Now.Size = {Together(one.Now.Size.x, look.Size.x), Together(one.Now.Size.y, look.Size.y)};
  one.Now.Lift += look.Lift;
  one.Now.Bar = std::max(one.Now.Bar, look.Bar);
}

void BodyLooks::Show() {
  for (Worn& one : worn) {
    if (!one.Body || !one.Body->IsActive() || one.Body->Id != one.Id) continue;
    if (!one.IsAsked) one.Now = {};
    if (one.Now.Color.a != one.Shown.Color.a) one.Body->CommonReset.SetAlpha(one.Now.Color.a);  // Its shadow, too.
    if (one.Now.Color != one.Shown.Color) one.Body->CommonReset.SetColor(one.Now.Color);
    if (one.Now.Size != one.Shown.Size || one.Now.Lift != one.Shown.Lift)
      one.Body->SetStance(one.Now.Size, one.Now.Lift);
    if (Ref<Bar> bar = one.Now.Bar != one.Shown.Bar ? one.Body->GetAddon<Bar>() : nullptr) bar->Height = one.Now.Bar;
    one.Shown = one.Now;
  }
  // Erased only after the loop above, which has by then put these bodies back to the default look.
  std::erase_if(worn, [](const Worn& one) { return !one.IsAsked; });
  for (Worn& one : worn) one.IsAsked = false;
}

void BodyLook::Update(BaseEffect& effect, float seconds) {
  constexpr float mayFallYet = 1;
  Ref<Visual> body = effect.Wearer();
  if (!body) return;
  hasFallen |= body->HasFallen();
  // Ends once a fallen body stands again, or if it hasn't fallen within the first second.
  if (UntilItLives && !body->HasFallen() && (hasFallen || seconds > mayFallYet)) return effect.Finish();
  auto at = [&](const Engine::Curve& curve, float otherwise) {
    if (curve.Keys.empty()) return otherwise;
    // With a Loop of 2, a curve of length 3 is read at 1 after 5 seconds, but one of length 1.5 is
    // read at 5.
    return curve.At(Loop > 0 && curve.Length() >= Loop ? std::fmod(seconds, Loop) : seconds);
  };
  bool isPulsing = Loop > 0 && !Color.Keys.empty() && Color.Keys.back().first >= Loop;
  BodyLooks::Look look{.Color = Color.At(isPulsing ? std::fmod(seconds, Loop) : seconds),
                       .Size = {at(CurveX, 1), at(CurveY, 1)},
                       .Lift = {at(PosCurveX, 0), at(PosCurveY, 0)},
                       .Bar = Bar};
  look.Color.a *= at(Alpha, 1);
  if (effect.IsBlow) look.Lift.x = -look.Lift.x;
  effect.Manager().Bodies.Add(*body, look);
}

void FlipEffect::Run(BaseEffect& effect) {
  if (Ref<Visual> body = effect.Wearer()) body->ChangeSides(true);
}

void FlipEffect::Finish(BaseEffect& effect) {
  if (Ref<Visual> body = effect.Wearer()) body->ChangeSides(false);
}

}  // namespace App::Vis
