#include "battle/effects/effect_manager.h"

#include <algorithm>

#include "battle/view/battle_env.h"
#include "battle/view/battle_session.h"
#include "battle/view/battle_visual.h"
#include "engine/core/frame_time.h"
#include "engine/core/random.h"
#include "engine/core/templates.h"
#include "engine/core/world.h"
#include "figure/paths.h"
#include "figure/visual.h"
#include "res/sound_manager.h"

namespace App::Vis {

using Engine::Object;
using Engine::World;

// ---------- The pool of unused effects

Ref<Object> EffectManager::FindTemplate(std::string_view name, bool isRequired) {
  auto cachedTemplate = templates.find(name);
  if (cachedTemplate != templates.end()) return cachedTemplate->second;
  std::string path = Paths::EffectDir + std::string(name);
  Ref<Object> effectTemplate = name.empty() ? nullptr : World::Current().Templates.Load(path);
  if (!effectTemplate && isRequired) World::Current().ReportProblem("Can't find the effect " + path);
  return templates[std::string(name)] = effectTemplate;
}

Ref<BaseEffect> EffectManager::Take(std::string_view name) { return Take(FindTemplate(name)); }

// Takes an effect from the pool, or creates one. New effects stay inactive until they run. Otherwise, particles would
// start at the wrong position.
Ref<BaseEffect> EffectManager::Take(const Ref<Object>& effectTemplate) {
  if (!effectTemplate) return nullptr;
  std::vector<Ref<BaseEffect>>& freeEffects = pooledEffects[effectTemplate->Id];
  Ref<BaseEffect> effect;
  while (!effect && !freeEffects.empty()) {
    effect = freeEffects.back();
    freeEffects.pop_back();
  }
  if (!effect) {
    if (!poolParent) {
      poolParent = Object::New("Effects");
      poolParent->SetActive(false);
    }
    Ref<Object> object = Engine::Instantiate(effectTemplate, poolParent);
    object->SetActive(false);
    // If the template has no BaseEffect, add one with default values. The effect then has no time limit.
    effect = object->GetOrAdd<BaseEffect>();
  }
  if (Ref<BattleEnv> env = effect->UseEnvColor ? CurrentEnv() : nullptr) effect->SetTint(env->GroundTouchColor);
  return effect;
}

void EffectManager::Prepare(std::string_view name) {
  Ref<Object> effectTemplate = FindTemplate(name, /*isRequired*/ false);
  if (!effectTemplate || !pooledEffects[effectTemplate->Id].empty()) return;
  // The pool is empty, so this creates an effect and keeps it for later.
  if (Ref<BaseEffect> effect = Take(effectTemplate)) ReturnToPool(*effect);
}

void EffectManager::ReturnToPool(BaseEffect& effect) {
  Object& object = *effect.Owner();
  effect.Deactivate();
  object.SetParent(poolParent, Engine::KeepTransform::Local);
  if (Ref<Object> effectTemplate = object.Origin()) pooledEffects[effectTemplate->Id].push_back(&effect);
}

// ---------- Running effects

// IEffect isn't Tracked itself, so its Ref needs the component as its owner.
static IEffectManager::Effect ToInterface(BaseEffect& effect) { return IEffectManager::Effect(&effect, &effect); }

IEffectManager::Effect EffectManager::Run(BaseEffect& effect) {
  runningEffects.emplace_back(&effect);
  effect.SetSpeed(speed);
  effect.Run(*this);
  OnEffectStarted(effect);
  return ToInterface(effect);
}

void EffectManager::Schedule(float seconds, std::function<void()> callback) {
  scheduledCalls.push_back({seconds, std::move(callback)});
}

void EffectManager::UpdateScheduledCalls(float step) {
  for (ScheduledCall& call : scheduledCalls) call.SecondsLeft -= step * speed;
  auto due =
      std::ranges::stable_partition(scheduledCalls, [](const ScheduledCall& call) { return call.SecondsLeft > 0; });
  std::vector<ScheduledCall> dueCalls(std::make_move_iterator(due.begin()), std::make_move_iterator(due.end()));
  scheduledCalls.erase(due.begin(), due.end());
  for (const ScheduledCall& call : dueCalls) call.Callback();  // A callback can schedule further calls.
}

void EffectManager::Update() {
  float step = Engine::Time.Step;
  UpdateScheduledCalls(step);
  for (size_t i = 0; i < runningEffects.size(); i++) {  // By index, because an update can start other effects.
    if (runningEffects[i]) runningEffects[i]->Update(step);
  }
  for (const Ref<BaseEffect>& effect : endingEffects) {
    if (effect) effect->Update(step);
  }
  // Effects that have finished stay visible until their end part is over.
  for (const Ref<BaseEffect>& effect : runningEffects) {
    if (effect && !effect->IsRunning()) endingEffects.push_back(effect);
  }
  std::erase_if(runningEffects, [](const Ref<BaseEffect>& effect) { return !effect || !effect->IsRunning(); });
  for (Ref<BaseEffect>& effect : endingEffects) {
    if (!effect || !effect->IsOver()) continue;
    ReturnToPool(*effect);
    effect = nullptr;
  }
  std::erase_if(endingEffects, [](const Ref<BaseEffect>& effect) { return !effect; });
  Modifiers.Apply();
}

// Restores the camera after each frame, because effects such as shaking change it only while the frame is rendered.
// LateFrame applies the change.
void EffectManager::Created() {
  World::Current().AfterDraw.Add(this, [this] { Screen.RestoreCamera(); });
}

void EffectManager::LateFrame() { Screen.Apply(CurrentEnv()); }

// Plays one of the clips at random. A sound isn't repeated until it has faded away, so if ten units are poisoned at
// once, only one sound is played.
void EffectManager::PlaySound(const std::vector<Ref<const Engine::AudioClip>>& clips) {
  Ref<Lib::Snd::SoundManager> sounds = Lib::Snd::SoundManager::Current();
  if (!sounds || clips.empty() || !clips[0]) return;
  constexpr double muteFactor = 1.5;  // Relative to the length of the clip.
  // `clips` are variants of the same sound, so the first one stands for all of them.
  double& muteEnd = muteEndTimes[clips[0].Get()];
  if (Engine::Time.Now < muteEnd) return;
  const Ref<const Engine::AudioClip>& clip = Engine::Random.Pick(clips);
  muteEnd = Engine::Time.Now + muteFactor * double(clip->Length());
  // Other code, such as the SoundHandler, may have just played the same clip.
  if (!sounds->IsDuplicate(clip)) sounds->PlaySfx(clip);
}

// Sets the speed of all effects. 0 pauses them.
void EffectManager::Pause(float newSpeed) {
  speed = newSpeed;
  for (auto* effects : {&runningEffects, &endingEffects}) {
    for (const Ref<BaseEffect>& effect : *effects) {
      if (effect) effect->SetSpeed(newSpeed);
    }
  }
}

void EffectManager::ReleaseAll() {
  for (auto* effects : {&runningEffects, &endingEffects}) {
    for (const Ref<BaseEffect>& effect : std::exchange(*effects, {})) {
      if (effect) effect->Owner()->Destroy();
    }
  }
  pooledEffects.clear();
  lastUnitPerkTimes.clear();
  scheduledCalls.clear();
  if (poolParent) poolParent->Destroy();
  poolParent = nullptr;
  Modifiers.Apply();  // No effects are left, so this restores the normal appearance of all bodies.
  Screen.Reset();
}

IEffectManager::Effect EffectManager::GetEffect(std::string_view id) const {
  for (const Ref<BaseEffect>& effect : runningEffects) {
    if (effect && effect->IsRunning() && effect->Id() == id) return ToInterface(*effect);
  }
  return nullptr;
}

void EffectManager::Cancel(std::string_view id) {
  for (const Ref<BaseEffect>& effect : runningEffects) {
    if (effect && effect->IsRunning() && effect->Id() == id) return effect->Finish();
  }
}

void EffectManager::Cancel(Effect effect) {
  if (effect) static_cast<BaseEffect&>(*effect).Finish();
}

std::vector<Ref<Visual>> EffectManager::Fighters() const {
  Ref<IBattleSession> session = Owner()->Get<IBattleSession>();
  if (!session || !session->BattleVisual()) return {};
  std::vector<Ref<Visual>> fighters = session->BattleVisual()->Manager.VisualEntities();
  std::erase_if(fighters, [](const Ref<Visual>& body) { return body->Type == VisType::Projectile; });
  return fighters;
}

bool EffectManager::TryStartWordEffect(bool isImportant) {
  constexpr double minInterval = 1.6;
  if (!isImportant && Engine::Time.Now - lastWordEffectTime < minInterval) return false;
  lastWordEffectTime = Engine::Time.Now;
  return true;
}

Ref<BattleEnv> EffectManager::CurrentEnv() const {
  Ref<IBattleSession> session = Owner()->Get<IBattleSession>();
  return session && session->BattleVisual() ? session->BattleVisual()->Context.Env : nullptr;
}

}  // namespace App::Vis
