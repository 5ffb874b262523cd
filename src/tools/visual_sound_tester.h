/*
 * Declares a component that listens to one visual from its creation to its destruction.
 */
#pragma once

#include "engine/sound/audio_clip.h"
#include "figure/visual.h"

namespace Tests::TestScripts {

// Plays a body's attack, impact and death sounds outside a battle.
class VisualSoundTester final : public Engine::Component {
public:
  using Clip = Ref<const Engine::AudioClip>;
  Clip attackAudioClip, impactAudioClip, deathAudioClip;
  FIELDS(Named("VisualModel", visual), attackAudioClip, impactAudioClip, deathAudioClip)

  Ref<App::Vis::Visual> VisualModel() const { return visual; }
  void SetVisualModel(Ref<App::Vis::Visual> newVisual);

  void Created() override { StartListening(); }
  void Destroyed() override { StopListening(); }

private:
  void StartListening();
  void StopListening();
  void OnAttack() const;
  void OnImpact() const;
  void OnDeath() const;

  // Code should replace it only through SetVisualModel, because StopListening removes the handlers
  // from whichever visual this refers to at that time.
  Ref<App::Vis::Visual> visual;
};

}  // namespace Tests::TestScripts
