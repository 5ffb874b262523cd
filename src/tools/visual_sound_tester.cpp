/*
 * Connects a visual's attack, impact and death signals to handlers that play the matching clips
 * through the current sound manager. The handlers follow the visual when it is replaced.
 */
#include "tools/visual_sound_tester.h"

#include "res/sound_manager.h"

namespace Tests::TestScripts {

// The old visual has to be disconnected while `visual` still refers to it, or its signals would go
// on calling this object.
void VisualSoundTester::SetVisualModel(Ref<App::Vis::Visual> newVisual) {
  StopListening();
  visual = newVisual;
  StartListening();
}

void VisualSoundTester::StartListening() {
  if (!visual) return;
  visual->AttackSignal.Add<&VisualSoundTester::OnAttack>(this);
  visual->ImpactSignal.Add<&VisualSoundTester::OnImpact>(this);
  visual->DeathSignal.Add<&VisualSoundTester::OnDeath>(this);
}

void VisualSoundTester::StopListening() {
  if (!visual) return;
  visual->AttackSignal.Remove<&VisualSoundTester::OnAttack>(this);
  visual->ImpactSignal.Remove<&VisualSoundTester::OnImpact>(this);
  visual->DeathSignal.Remove<&VisualSoundTester::OnDeath>(this);
}

void VisualSoundTester::OnAttack() const { Lib::Snd::SoundManager::Current()->PlaySfx(attackAudioClip); }
void VisualSoundTester::OnImpact() const { Lib::Snd::SoundManager::Current()->PlaySfx(impactAudioClip); }
void VisualSoundTester::OnDeath() const { Lib::Snd::SoundManager::Current()->PlaySfx(deathAudioClip); }

}  // namespace Tests::TestScripts
