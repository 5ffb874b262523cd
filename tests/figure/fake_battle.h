/*
 * Offers fakes for the effect manager and the battle sounds of a fight. Cancelling by id, dying,
 * and the start and end of animation effects are noted as text, while the other effect calls are
 * ignored. A test passes the fakes to the code it examines, lets it run and compares the notes
 * with the expected sequence.
 */
#pragma once

#include <string>
#include <vector>

#include "figure/context.h"
#include "figure/effects.h"
#include "figure/visual.h"

// Fakes that do nothing except record some of their calls.
struct FakeEffects final : App::Vis::IEffectManager, Tracked {
  // Holds the notes since the last Take, oldest first.
  std::vector<std::string> Calls;
  // Take doesn't clear this list, so an index into it counts from the creation of the fake.
  std::vector<App::Vis::VisualEffectParam> Started;
  // Joins the notes with ", " and empties the list in the same step, so that each check sees just
  // what happened since the one before. For example, a cancel followed by a death gives "cancel X,
  // dying".
  std::string Take() {
    std::string all;
    for (const std::string& call : std::exchange(Calls, {})) all += (all.empty() ? "" : ", ") + call;
    return all;
  }

  void Update() override {}
  void Pause(float) override {}
  void Resume() override {}
  void ReleaseAll() override {}
  // Nothing is ever stored, so a lookup finds no effect.
  Effect GetEffect(std::string_view) const override { return nullptr; }
  void Cancel(std::string_view id) override { Calls.push_back("cancel " + std::string(id)); }
  void Cancel(Effect) override {}
  void StartAttackEffect(Body, Body) override {}
  void StartImpactEffect(Body, Body) override {}
  void StartSplashEffect(Body, float) override {}
  void StartFlashEffect(Body, Color, float) override {}
  void StartSummonEffect(Body, Body) override {}
  void StartDyingEffect(Body, float) override { Calls.push_back("dying"); }
  void StartTransparencyEffect(Body, float, float, float, bool) override {}
  // Callers get null here and from StartWorldPositionEffect, so code under test has to cope with
  // an effect that wasn't created.
  Effect StartStatusEffect(Body, std::string_view, std::string_view, bool, Body) override { return nullptr; }
  void StartPerkEffects(Body, std::span<const std::string>, std::string_view, Body) override {}
  void Prepare(std::string_view) override {}
  void StartUnitCastEffect(std::string_view, Body, std::span<App::Battle::IVisualUnit* const>,
                           std::string_view) override {}
  void StartCastEffect(Body, Body, const App::Battle::EffectStats&, float) override {}
  void StartAimedPositionalCastEffect(float, const App::Battle::EffectStats&) override {}
  Effect StartWorldPositionEffect(Vector3, std::string_view, bool, std::string_view) override { return nullptr; }
  void StartHPEffect(Body, int) override {}
  void StartScoreEffect(Body, int) override {}
  void StartCollectibleEffect(Vector3) override {}
  void StartTextualEffect(const std::string&) override {}
  void StartFadeOutEffect(std::string_view) override {}
  // Notes the id for the order of calls and keeps a copy of the parameters for checks of their
  // details.
  void OnAnimStartEffect(const App::Vis::VisualEffectParam& param) override {
    Calls.push_back("start " + param.Id);
    Started.push_back(param);
  }
  void OnAnimEndEffect(const App::Vis::VisualEffectParam& param) override { Calls.push_back("end " + param.Id); }
};

// Appends a word and a space per sound, so an attack that hits reads "attack impact ". The string
// keeps growing, as there is no Take here.
struct FakeSounds final : App::Vis::IBattleSounds, Tracked {
  std::string Calls;
  void OnAttack(App::Vis::Visual&) override { Calls += "attack "; }
  void OnImpact(App::Vis::Visual&) override { Calls += "impact "; }
  void OnDeath(App::Vis::Visual&) override { Calls += "death "; }
  // The clip's name is noted without a prefix, so a clip called "death" would look the same as
  // OnDeath.
  void PlayClip(std::string_view clip) override { Calls += std::string(clip) + " "; }
};
