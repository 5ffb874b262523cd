#include "res/sound_triggers.h"

#include <algorithm>

#include "res/sound_manager.h"

using Lib::Snd::SoundManager;

void Kelvar::Sounds::AnimatorTriggerSounds::PlaySound(const std::string& soundName) const {
  Ref<SoundManager> sound = SoundManager::Current();
  if (!sound) return;
  auto own = std::ranges::find(SoundDefinitions, soundName, &OverrideSoundDefinition::SoundName);
  bool isOwn = !UseGlobalSounds && own != SoundDefinitions.end() && own->AudioClip;
  if (isOwn) sound->PlaySfx(own->AudioClip);
  else sound->PlaySfx(soundName);
}

void App::AudioSourceController::Started() {
  Ref<SoundManager> sound = SoundManager::Current();
  if (!sound || !sound->IsSfxMute()) Get<Engine::AudioSource>()->Play();
}
