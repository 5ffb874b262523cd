#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/coroutine.h"
#include "engine/sound/audio_source.h"
#include "framework/behaviour_god.h"
#include "res/sound_def.h"

namespace Lib::Snd {

// Plays music and sound effects, by name or by clip. Unknown names are silent, and logged.
class SoundManager final : public Core::BehaviourGod {
public:
  using Clip = Ref<const Engine::AudioClip>;
  static constexpr float MUSIC_FADE_OUT_TIME = 0.15f;

  static Ref<SoundManager> CreateInstance();
  static Ref<SoundManager> Current() { return current; }  // The game's one.
  void Created() override { current = this; }
  void Init(std::string soundDefPath);  // The table of names, read by LoadSoundDef.
  void LoadSoundDef();

  // Effects. Where a table has Hit1, Hit2 and Hit3 but no Hit, "Hit" is one of them by chance.
  void PlaySfx(const Clip& clip, float volume = 1);
  bool IsDuplicate(const Clip& clip);  // It began a moment ago. Of ten that strike at once one is enough.
  void PlaySfx(std::string_view name);
  void PlaySfx(const ISoundDef::SoundInfo& named);
  void PlayNote(std::string_view family, int number);  // Of notes that rise from 1 on, and end among the highest.
  bool HasJustPlayed() const;                          // A named one, in this frame.
  void PlayDelayedSfx(const Clip& clip, float delay);
  void StopSfx();
  void StopSfx(std::string_view clipName, bool useFade);  // Only one that was played with a delay.
  void MuteSfx(bool state);
  bool IsSfxMute() const { return muteSfx; }

  // Music. What is asked for while the old one fades out begins after that.
  void PlayMusic(std::string_view name, float delay = 0);  // Goes on when it is playing already.
  void PlayMusic(const ISoundDef::SoundInfo& music, float delay = 0);
  void PlayMusic(const Clip& clip, float volume, float delay = 0, float from = 0);
  void LoadMusicAsync(std::string clipPath, std::function<void(Clip)> onFinished);
  void StopMusic(bool useFade, std::function<void()> onFinished = {}, float fadeTime = MUSIC_FADE_OUT_TIME);
  void PauseMusic();
  void UnPauseMusic();
  void MuteMusic(bool state);
  void PushMusic();  // Remembers what is playing...
  void PopMusic();   // ... and plays it again.
  float MusicVolume() const { return MusicSource->Volume(); }
  void SetMusicVolume(float volume) { MusicSource->SetVolume(volume); }

  int SfxSources = 10;  // They take turns.
  Ref<Engine::AudioSource> MusicSource;
  FIELDS(SfxSources, MusicSource)

private:
  Engine::AudioSource& NextSource();
  Engine::Coroutine FadeOut(Ref<Engine::AudioSource> source, float time);
  Engine::Coroutine EndMusic(float time);

  static inline Ref<SoundManager> current;
  std::string soundDefPath;
  Ref<SoundDef> soundDefs;
  std::vector<Ref<Engine::AudioSource>> sfxSources;
  size_t sfxCounter = 0;
  int64_t lastNamedFrame = -1;  // Its frame.
  std::map<const Engine::AudioClip*, double> lastPlayTimes;
  bool muteSfx = false;
  std::vector<Clip> musicStack;
  bool musicFading = false;
  std::function<void()> delayedMusicToStart;
  std::map<std::string, size_t, std::less<>> timesStarted;  // Music that has several beginnings.
  std::vector<std::function<void()>> musicStopCallbacks;
};

}  // namespace Lib::Snd
