/*
 * Implements the whole effect interface without doing anything, so code that works through
 * IEffectManager runs unchanged in a scene that shows no effects. Calls that start, cancel or
 * pause something have empty bodies, and calls that would hand out an Effect return null. No state
 * is kept, so the calls can come in any order.
 */
#pragma once

#include "engine/core/component.h"
#include "figure/effects.h"

namespace App::Vis {

// For scenes without a manager of effects: it shows nothing.
class NoEffects final : public Engine::Component, public IEffectManager {
public:
  void Update() override {}
  void Pause(float) override {}
  void Resume() override {}
  void ReleaseAll() override {}
  // Null for every name, including one that was just passed to a Start method, because nothing is
  // recorded.
  Effect GetEffect(std::string_view) const override { return nullptr; }
  void Cancel(std::string_view) override {}
  void Cancel(Effect) override {}
  void StartAttackEffect(Body, Body) override {}
  void StartImpactEffect(Body, Body) override {}
  void StartSplashEffect(Body, float) override {}
  void StartFlashEffect(Body, Color, float) override {}
  // Always false, so a caller that asks first skips its hit visual.
  bool CanStartHitVisual(Body) const override { return false; }
  void MarkHitVisual() override {}
  void StartSummonEffect(Body, Body) override {}
  void StartDyingEffect(Body, float) override {}
  void StartTransparencyEffect(Body, float, float, float, bool) override {}
  // A caller that keeps the returned effect has to cope with null. Passing that null on to Cancel
  // is harmless here.
  Effect StartStatusEffect(Body, std::string_view, std::string_view, bool, Body) override { return nullptr; }
  void StartUnitCastEffect(std::string_view, Body, std::span<Battle::IVisualUnit* const>, std::string_view) override {}
  void StartCastEffect(Body, Body, const Battle::EffectStats&, float) override {}
  void StartAimedPositionalCastEffect(float, const Battle::EffectStats&) override {}
  Effect StartWorldPositionEffect(Vector3, std::string_view, bool, std::string_view) override { return nullptr; }
  void StartHPEffect(Body, int) override {}
  void StartScoreEffect(Body, int) override {}
  void StartCollectibleEffect(const std::string&, Vector3) override {}
  void StartTextualEffect(const std::string&) override {}
  void StartFadeOutEffect(std::string_view) override {}
  void OnAnimStartEffect(const VisualEffectParam&) override {}
  void OnAnimEndEffect(const VisualEffectParam&) override {}
};

}  // namespace App::Vis
