#pragma once

#include <string>
#include <vector>

#include "figure/effects.h"
#include "figure/context.h"
#include "figure/visual.h"

// Effects and sounds that only remember what was asked of them.
struct HeardEffects final : App::Vis::IEffectManager, Tracked {
  using Effect = Ref<App::Vis::IEffect>;
  using Text = const std::string&;
  // Grows in call order until Take empties it.
  std::vector<std::string> Heard;
  // Keeps the full parameters of started animation effects. Take leaves this list alone, so it
  // covers the whole life of the object.
  std::vector<App::Vis::VisualEffectParam> Begun;
  // Returns the calls since the last Take and forgets them, for example "start X, end X". Without
  // calls the result is empty.
  std::string Take() {
    std::string all;
    for (const std::string& one : std::exchange(Heard, {})) all += (all.empty() ? "" : ", ") + one;
    return all;
  }

  void Update() override {}
  void Add(Effect) override {}
  void Remove(Effect) override {}
  void Cancel(Effect) override {}
  // Cancelling by id leaves a trace, unlike the overload above that takes an effect.
  void Cancel(std::string_view id) override { Heard.push_back("cancel " + std::string(id)); }
  void Pause(float) override {}
  void Resume() override {}
  void ReleaseAll() override {}
  // Callers find no running effect, even right after they have started one.
  Effect GetEffect(std::string_view) const override { return nullptr; }
  // Never holds an effect back, so limits on repeated effects play no part in these tests.
  bool CanStartEffect(std::string_view, std::string_view, const std::any&) const override { return true; }
  void MarkStartedEffect(std::string_view, std::string_view, const std::any&) override {}
  void StartImpactEffect(Body, Body) override {}
  void StartSplashEffect(Body, float) override {}
  void StartAttackEffect(Body, Body) override {}
  void StartFlashEffect(Body, Color, float) override {}
  void StartFrozenEffect(Body, Color, float) override {}
  void StartSummonEffect(Body, Body) override {}
  void StartDyingEffect(Body, float) override { Heard.push_back("dying"); }
  void StartCastEffect(Body, Body, const App::Battle::EffectStats&, float) override {}
  void StartHexCircleEffect(Body, Body, Ref<Engine::Object>) override {}
  void StartAbilityEffect(Body) override {}
  void StartTransparencyEffect(Body, float, float, float, bool) override {}
  // The Created argument is ignored here and in the methods below, so whoever passes one hears
  // nothing back.
  void StartStatusEffect(Body, Text, Text, bool, Created) override {}
  void StartUnitCastEffect(Text, Body, std::span<App::Battle::IVisualUnit* const>, Text, Created) override {}
  void StartWorldPositionEffect(Vector3, Text, bool, Text, App::Battle::CombatSide, Created) override {}
  void StartHPEffect(Body, int, Created) override {}
  void StartScoreEffect(Body, int, Created) override {}
  void StartCollectibleEffect(Text, Vector3, Created) override {}
  void StartTextualEffect(Text, Created) override {}
  void StartFadeOutEffect(Text, Created) override {}
  void StartAimedPositionalCastEffect(float, const App::Battle::EffectStats&) override {}
  void StartFlipEffect(Text, Ref<Engine::Object>, Created) override {}
  // The text shows the order relative to other calls, while the copied parameters allow a closer
  // look at the details.
  void OnAnimStartEffect(const App::Vis::VisualEffectParam& param) override {
    Heard.push_back("start " + param.Id);
    Begun.push_back(param);
  }
  void OnAnimEndEffect(const App::Vis::VisualEffectParam& param) override { Heard.push_back("end " + param.Id); }
};

// Collects sounds in one string, each followed by a space, as in "attack impact ". Nothing clears
// it, so it holds all sounds since creation unless a test resets it.
struct HeardSounds final : App::Vis::IBattleSounds, Tracked {
  std::string Heard;
  void OnAttack(App::Vis::Visual&) override { Heard += "attack "; }
  void OnImpact(App::Vis::Visual&) override { Heard += "impact "; }
  void OnDeath(App::Vis::Visual&) override { Heard += "death "; }
  void PlayClip(std::string_view clip, bool) override { Heard += std::string(clip) + " "; }
};
