#pragma once

#include <string>
#include <vector>

#include "engine/core/component_class.h"
#include "engine/sound/audio_clip.h"

// Sounds that belong to an object and need no code.

namespace Kelvar::Sounds {

// Plays sounds for the animations of its object: they call PlaySound with a name.
class AnimatorTriggerSounds final : public Engine::Component {
public:
  struct OverrideSoundDefinition {
    std::string SoundName;
    Ref<const Engine::AudioClip> AudioClip;
    FIELDS(Required(SoundName), AudioClip)
  };
  bool UseGlobalSounds = true;  // Else its own come first.
  std::vector<OverrideSoundDefinition> SoundDefinitions;
  FIELDS(UseGlobalSounds, SoundDefinitions)

  void PlaySound(const std::string& soundName) const;
  CALLABLE(PlaySound)
};

}  // namespace Kelvar::Sounds

namespace App {

// Starts the AudioSource beside it when the object appears, unless the player wants no sounds.
class AudioSourceController final : public Engine::Component {
public:
  void Started() override;
};

}  // namespace App
