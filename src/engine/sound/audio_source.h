#pragma once

#include "base/event.h"
#include "engine/core/component_class.h"
#include "engine/sound/audio_clip.h"
#include "engine/sound/mixer.h"

namespace Engine {

// Plays one clip, which can loop. In addition, PlayOnce can play any number of sounds at the same time.
class AudioSource final : public Component {
public:
  ~AudioSource() { Stop(); }

  const Ref<const AudioClip>& Clip() const { return clip; }
  void SetClip(Ref<const AudioClip> newClip);  // Stops the previous clip.

  float Volume() const { return volume; }
  void SetVolume(float newVolume);  // From 0 to 1.
  void Mute(bool shouldMute);

  bool Loop = false;
  bool PlaysWhilePaused = false;  // Whether it can be heard while the game is in the background.
  // If too many sounds are playing, those with the highest Priority are stopped first. Looping sounds are stopped last.
  int Priority = 128;

  // Plays the clip after `delay` seconds, skipping its first `startTime` seconds.
  void Play(float delay = 0, float startTime = 0);
  void PlayOnce(const Ref<const AudioClip>& sound, float volumeFactor = 1);
  void Stop();  // Stops the clip and all other sounds from this source.
  void Pause();
  void Resume();
  bool IsPlaying() const;  // True if the clip is playing or its delay hasn't passed yet. False while paused.

  // Raised for each sound that starts, unless its source is muted.
  static inline Event<const AudioClip&, float /*delay*/> Started;

  void Created() override { ApplyFields(); }
  void FieldsChanged() override { ApplyFields(); }
  void Disabled() override { Stop(); }
  FIELDS(Named("Clip", clip), Named("Volume", volume), Named("Mute", isMuted), Loop, PlaysWhilePaused, Priority)

private:
  void ApplyFields();  // Applies all settings except Loop to the sounds that are already playing.
  std::shared_ptr<Mixer::Voice> StartVoice(const AudioClip& sound, float volumeFactor, float delay, float startTime,
                                           bool loops);

  Ref<const AudioClip> clip;
  float volume = 1;
  bool isMuted = false;
  std::shared_ptr<Mixer::Channel> channel = std::make_shared<Mixer::Channel>();
  std::weak_ptr<Mixer::Voice> clipVoice;              // Plays the clip.
  std::vector<std::weak_ptr<Mixer::Voice>> oneShots;  // Started by PlayOnce.
};

}  // namespace Engine
