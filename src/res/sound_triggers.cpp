/*
 * Connects animation events and newly started objects to the sound manager, and copes with there
 * being none.
 */
#include "res/sound_triggers.h"

#include <algorithm>

#include "res/sound_manager.h"

using Lib::Snd::SoundManager;

void Kelvar::Sounds::AnimatorTriggerSounds::PlaySound(const std::string& soundName) const {
  Ref<SoundManager> sound = SoundManager::Current();
  if (!sound) return;
  auto definition = std::ranges::find(SoundDefinitions, soundName, &OverrideSoundDefinition::SoundName);
  // Without a matching definition that has a clip, the name goes to the game's table.
  bool usesOwnSound = !UseGlobalSounds && definition != SoundDefinitions.end() && definition->AudioClip;
  if (usesOwnSound) sound->PlaySfx(definition->AudioClip);
  else sound->PlaySfx(soundName);
}

void App::AudioSourceController::Started() {
  Ref<SoundManager> sound = SoundManager::Current();
  // Without a manager there is no mute setting, so the source plays.
  if (!sound || !sound->IsSfxMute()) Get<Engine::AudioSource>()->Play();
}
