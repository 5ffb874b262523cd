#include "battle/effects/effect_chainer.h"

#include <algorithm>

#include "battle/effects/effect_manager.h"
#include "engine/core/random.h"
#include "figure/visual.h"

namespace App::Vis {

void EffectChainer::Run(BaseEffect&) {
  wasStarted.assign(Effects.size(), false);
  started.clear();
}

void EffectChainer::Update(BaseEffect& effect, float seconds) {
  for (size_t i = 0; i < Effects.size(); i++) {
    if (wasStarted[i] || Effects[i].Time > seconds) continue;
    wasStarted[i] = true;
    Start(effect, Effects[i]);
  }
  bool hasBegun = !started.empty(), isComplete = std::ranges::find(wasStarted, false) == wasStarted.end();
  std::erase_if(started, [](const StartedEffect& one) { return !one.IsRunning(); });
  if (KeepEffectsIndependent ? isComplete : started.empty() && (hasBegun || isComplete)) effect.Finish();
}

void EffectChainer::Finish(BaseEffect&) {
  if (KeepEffectsIndependent) return;
  for (const StartedEffect& one : started) {
    if (one.IsRunning()) one.Effect->Finish();
  }
  started.clear();
}

void EffectChainer::Start(BaseEffect& effect, const SubEffect& entry) {
  Ref<BaseEffect> one = effect.Manager().Take(entry.Prefab);
  if (!one) return;
  if (entry.InsideTransform && entry.Transform) one->PlaceOn(*entry.Transform);
  else one->PlaceAt(PositionOf(entry), Owner()->Scale().x < 0);
  one->Scale(entry.Scale, entry.Scale);
  one->SetTint(entry.Tint);
  one->CopyOrder(effect);
  if (Ref<Visual> body = effect.AttachedBody()) one->AttachTo(*body, effect.Other(), false);
  effect.Manager().Run(*one);
  started.push_back({one, one->UseCount()});
}

Vector3 EffectChainer::PositionOf(const SubEffect& entry) const {
  const Engine::Object& here = entry.Transform ? *entry.Transform : *Owner();
  if (!entry.Collider) return here.Position();
  Vector2 at = entry.Collider->Offset;
  if (auto* box = Engine::Cast<Engine::BoxCollider>(entry.Collider.Get())) {
    at += {Engine::Random.Float(-0.5f, 0.5f) * box->Size.x, Engine::Random.Float(-0.5f, 0.5f) * box->Size.y};
  } else if (auto* circle = Engine::Cast<Engine::CircleCollider>(entry.Collider.Get())) {
    at += Engine::Random.InDisc() * circle->Radius;
  }
  return entry.Collider->Owner()->ToWorld(at);
}

}  // namespace App::Vis
