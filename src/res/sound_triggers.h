#pragma once

#include <string>
#include <vector>

#include "engine/core/component_class.h"
#include "engine/sound/audio_clip.h"

// Components that let templates play sounds without any code.

namespace Kelvar::Sounds {

// Plays sounds for its object's animations: animation events call PlaySound with the name of a sound.
class AnimatorTriggerSounds final : public Engine::Component {
public:
  struct OverrideSoundDefinition {
    std::string SoundName;
    Ref<const Engine::AudioClip> AudioClip;
    FIELDS(Required(SoundName), AudioClip)
  };
  bool UseGlobalSounds = true;  // If false, clips in SoundDefinitions override the game's sounds of the same name.
  std::vector<OverrideSoundDefinition> SoundDefinitions;
  FIELDS(UseGlobalSounds, SoundDefinitions)

  void PlaySound(const std::string& soundName) const;
  CALLABLE(PlaySound)
};

}  // namespace Kelvar::Sounds

namespace App {

// Starts its object's AudioSource when the object first appears, unless the player has switched off sound effects.
class AudioSourceController final : public Engine::Component {
public:
  void Started() override;
};

}  // namespace App
