#pragma once

#include <string>
#include <vector>

#include "engine/core/component_class.h"
#include "engine/sound/audio_clip.h"

// Components with which templates can play sounds without any code.

namespace Kelvar::Sounds {

// Plays sounds for its object's animations, whose events call PlaySound with a name.
class AnimatorTriggerSounds final : public Engine::Component {
public:
  struct OverrideSoundDefinition {
    std::string SoundName;
    Ref<const Engine::AudioClip> AudioClip;
    FIELDS(Required(SoundName), AudioClip)
  };
  bool UseGlobalSounds = true;  // If false, the clips in SoundDefinitions replace the game's sounds.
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
