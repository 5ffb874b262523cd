#pragma once

#include "base/event.h"
#include "engine/core/component_class.h"
#include "engine/sound/audio_clip.h"
#include "engine/sound/mixer.h"

namespace Engine {

// Something that makes sounds. It has one clip that it plays, pauses and stops; besides, it can fire off any number of
// others at once, which follow its volume but end by themselves.
class AudioSource final : public Component {
public:
  ~AudioSource() { Stop(); }

  const Ref<const AudioClip>& Clip() const { return clip; }
  void SetClip(Ref<const AudioClip> to);  // The old one stops.

  float Volume() const { return volume; }
  void SetVolume(float to);  // From 0 to 1.
  void Mute(bool on);

  bool Loop = false;
  bool PlaysWhilePaused = false;  // While the game is in the background.
  int Priority = 128;             // When too much sounds at once, the highest number gives way first.

  void Play(float delay = 0, float from = 0);  // Its clip, from a second on.
  void PlayOnce(const Ref<const AudioClip>& sound, float volumeFactor = 1);
  void Stop();  // All of it.
  void Pause();
  void Resume();
  bool IsPlaying() const;  // Its clip sounds, or waits for its delay.

  static inline Event<const AudioClip&, float /*delay*/> Started;  // Whatever anybody is to hear.

  void Created() override { ApplyFields(); }
  void FieldsChanged() override { ApplyFields(); }
  void Disabled() override { Stop(); }
  FIELDS(Named("Clip", clip), Named("Volume", volume), Named("Mute", isMuted), Loop, PlaysWhilePaused, Priority)

private:
  void ApplyFields();  // Its voices do what its fields say.
  std::shared_ptr<Mixer::Voice> Start(const AudioClip& sound, float volumeFactor, float delay, float from, bool loops);

  Ref<const AudioClip> clip;
  float volume = 1;
  bool isMuted = false;
  std::shared_ptr<Mixer::Channel> channel = std::make_shared<Mixer::Channel>();
  std::weak_ptr<Mixer::Voice> playing;                // The clip's.
  std::vector<std::weak_ptr<Mixer::Voice>> oneShots;  // The others.
};

}  // namespace Engine
