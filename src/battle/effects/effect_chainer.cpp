/*
 * Starts each listed effect when its time has come, and decides when the chain itself is over. Run
 * has to come first, because it sizes the flags that Update indexes. Update passes due entries to
 * StartSubEffect, which takes an effect from the manager, sets it up, runs it and records it with
 * its use count.
 */
#include "battle/effects/effect_chainer.h"

#include <algorithm>

#include "battle/effects/effect_manager.h"
#include "engine/core/random.h"
#include "figure/visual.h"

namespace App::Vis {

void EffectChainer::Run(BaseEffect&) {
  wasStarted.assign(Effects.size(), false);
  startedEffects.clear();
}

void EffectChainer::Update(BaseEffect& effect, float elapsed) {
  for (size_t i = 0; i < Effects.size(); i++) {
    if (wasStarted[i] || Effects[i].Time > elapsed) continue;
    // Set before the start is tried, so an entry that yields no effect isn't tried again and still
    // counts as started.
    wasStarted[i] = true;
    StartSubEffect(effect, Effects[i]);
  }
  bool wereAllStarted = std::ranges::find(wasStarted, false) == wasStarted.end();
  if (KeepEffectsIndependent) {
    if (wereAllStarted) effect.Finish();
    return;
  }
  // Read before the erasure, to tell effects that have just ended from a chain that is still
  // waiting for its first one.
  bool wasAnyRunning = !startedEffects.empty();
  std::erase_if(startedEffects, [](const StartedEffect& subEffect) { return !subEffect.IsRunning(); });
  // Ends as soon as nothing is running, even if later effects haven't started yet.
  if (startedEffects.empty() && (wasAnyRunning || wereAllStarted)) effect.Finish();
}

void EffectChainer::Finish(BaseEffect&) {
  if (KeepEffectsIndependent) return;
  for (const StartedEffect& subEffect : startedEffects) {
    // The use count keeps this from ending an effect that has been reused since.
    if (subEffect.IsRunning()) subEffect.Effect->Finish();
  }
  startedEffects.clear();
}

void EffectChainer::StartSubEffect(BaseEffect& effect, const SubEffect& entry) {
  Ref<BaseEffect> subEffect = effect.Manager().Take(entry.Prefab);
  if (!subEffect) return;
  if (entry.InsideTransform && entry.Transform) subEffect->PlaceOn(*entry.Transform);
  else subEffect->PlaceAt(FindPosition(entry), /*mirrored*/ Owner()->Scale().x < 0);
  subEffect->Scale(entry.Scale, entry.Scale);
  if (entry.Tint != Color()) subEffect->SetTint(entry.Tint);  // Otherwise, keep the tint that UseEnvColor may have set.
  subEffect->CopyOrder(effect);
  if (Ref<Visual> body = effect.AttachedBody()) subEffect->AttachTo(*body, effect.Other(), /*endsOnDeath*/ false);
  effect.Manager().Run(*subEffect);
  startedEffects.push_back({subEffect, subEffect->UseCount()});
}

Vector3 EffectChainer::FindPosition(const SubEffect& entry) const {
  const Engine::Object& origin = entry.Transform ? *entry.Transform : *Owner();
  if (!entry.Collider) return origin.Position();
  // The position is local to the collider until ToWorld converts it. A box 4 wide adds between -2
  // and 2 to the offset, and a collider that is neither box nor circle adds nothing.
  Vector2 position = entry.Collider->Offset;
  if (auto* box = Engine::Cast<Engine::BoxCollider>(entry.Collider.Get())) {
    position += {Engine::Random.Float(-0.5f, 0.5f) * box->Size.x, Engine::Random.Float(-0.5f, 0.5f) * box->Size.y};
  } else if (auto* circle = Engine::Cast<Engine::CircleCollider>(entry.Collider.Get())) {
    position += Engine::Random.InDisc() * circle->Radius;
  }
  return entry.Collider->Owner()->ToWorld(position);
}

}  // namespace App::Vis
