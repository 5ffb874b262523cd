#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "battle/effects/base_effect.h"
#include "battle/effects/body_modifiers.h"
#include "battle/effects/screen_effects.h"

namespace App::Vis {

class BattleEnv;

// Shows the effects of a battle. Belongs to the same object as the battle's session, but also works without one, for
// example in the gallery.
class EffectManager final : public Engine::Component, public IEffectManager {
public:
  void Update() override;
  void Pause(float speed) override;
  void Resume() override { Pause(1); }
  void ReleaseAll() override;
  void Prepare(std::string_view name) override;
  Effect GetEffect(std::string_view id) const override;
  void Cancel(std::string_view id) override;
  void Cancel(Effect effect) override;

  void StartAttackEffect(Body attacker, Body target) override;
  void StartImpactEffect(Body attacker, Body target) override;
  void StartSplashEffect(Body attacker, float position) override;
  void StartFlashEffect(Body unit, Color color, float duration) override;

  void StartSummonEffect(Body unit, Body owner) override;
  void StartDyingEffect(Body unit, float delay) override;
  void StartTransparencyEffect(Body unit, float valueFrom, float valueTo, float duration,
                               bool dontInterpolate) override;

  Effect StartStatusEffect(Body target, std::string_view name, std::string_view id, bool stopOnVisualDamage,
                           Body other) override;
  void StartPerkEffects(Body unit, std::span<const std::string> perks, std::string_view event, Body other) override;
  void StartUnitCastEffect(std::string_view name, Body caster, std::span<Battle::IVisualUnit* const> targets,
                           std::string_view id) override;

  void StartCastEffect(Body source, Body target, const Battle::EffectStats& stats, float position) override;
  void StartAimedPositionalCastEffect(float position, const Battle::EffectStats& stats) override;
  Effect StartWorldPositionEffect(Vector3 position, std::string_view name, bool randomYOnPath,
                                  std::string_view id) override;

  void StartHPEffect(Body target, int hpDecrease) override;
  void StartScoreEffect(Body target, int points) override;
  void StartCollectibleEffect(Vector3 position) override;
  void StartTextualEffect(const std::string& text) override;
  void StartFadeOutEffect(std::string_view id) override;

  void OnAnimStartEffect(const VisualEffectParam& param) override;
  void OnAnimEndEffect(const VisualEffectParam& param) override;

  // Takes an effect from the pool. Set its position, and then call Run. Used by effects that start other effects.
  Ref<BaseEffect> Take(std::string_view name);  // Returns null if there is no such template file.
  Ref<BaseEffect> Take(const Ref<Engine::Object>& effectTemplate);
  Effect Run(BaseEffect& effect);

  // Calls `callback` after a delay, which pauses and slows down together with the effects.
  void Schedule(float seconds, std::function<void()> callback);
  // Plays one of the clips at random, unless one of them was played recently.
  void PlaySound(const std::vector<Ref<const Engine::AudioClip>>& clips);

  BodyModifiers Modifiers;
  ScreenEffects Screen;
  Ref<BattleEnv> CurrentEnv() const;  // Null if there is no battle.
  std::vector<Ref<Visual>> Fighters() const;
  // Call this before showing a WordEffect. Returns false if another one has just started, unless the new one is
  // important.
  bool TryStartWordEffect(bool isImportant);
  int RunningCount() const { return int(runningEffects.size()); }

  void Created() override;
  void LateFrame() override;
  void Destroyed() override { ReleaseAll(); }

private:
  Ref<Engine::Object> FindTemplate(std::string_view name, bool isRequired = true);  // Null if it doesn't exist.
  void ReturnToPool(BaseEffect& effect);
  void UpdateScheduledCalls(float step);
  Ref<BaseEffect> AttachEffect(Visual& body, const Ref<Engine::Object>& effectTemplate, std::string_view point = {},
                               bool worldSpace = false, float scale = 1);
  void StartIntroEffect(Visual& unit);
  void StartArrivalEffects(Body unit, std::span<const std::string> perks);
  Ref<BaseEffect> FindPerkEffect(const std::string& perk);  // Returns the template, or null if the perk has no effect.
  void ShowAbility(Visual& caster);
  void ShowText(std::string_view name, const std::string& text, Ref<Visual> body);
  void StartSpell(Ref<Visual> source, Ref<Visual> target, float position, const Battle::EffectStats& stats);

  std::vector<Ref<BaseEffect>> runningEffects;  // Oldest first.
  std::vector<Ref<BaseEffect>> endingEffects;   // Effects that are ending. They can no longer be found by ID.
  std::map<std::string, Ref<Engine::Object>, std::less<>> templates;
  // Unused effects, by the ID of their template.
  std::unordered_map<int64_t, std::vector<Ref<BaseEffect>>> pooledEffects;
  Ref<Engine::Object> poolParent;
  std::unordered_map<const Engine::AudioClip*, double> muteEndTimes;
  struct ScheduledCall {
    float SecondsLeft;
    std::function<void()> Callback;
  };
  std::vector<ScheduledCall> scheduledCalls;
  float speed = 1;
  double lastPerkTime = 0, lastWordEffectTime = -10;
  std::map<std::pair<int, int64_t>, double> lastUnitPerkTimes;  // By the IDs of the unit and the effect's template.
};

}  // namespace App::Vis
