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

// Plays music and sound effects, by name or by clip. Unknown names are ignored, but unknown sound effects are logged.
class SoundManager final : public Core::BehaviourGod {
public:
  using Clip = Ref<const Engine::AudioClip>;
  static constexpr float MUSIC_FADE_OUT_TIME = 0.15f;

  static Ref<SoundManager> CreateInstance();
  static Ref<SoundManager> Current() { return current; }  // The game's only instance.
  void Created() override { current = this; }
  void Init(std::string soundDefPath);  // Creates the audio sources, and sets the path for LoadSoundDef.
  void LoadSoundDef();
  Engine::Coroutine UpdateMe();  // Like LoadSoundDef, but waits for a frame that has time left for loading.

  // Sound effects. If the table contains Hit1, Hit2 and Hit3, but no Hit, "Hit" plays one of them at random.
  void PlaySfx(const Clip& clip, float volume = 1);
  // Returns true if the clip was started less than 0.05 s ago: if ten units strike at the same time, one sound is
  // enough. Otherwise, returns false and records that the clip is starting now.
  bool IsDuplicate(const Clip& clip);
  void PlaySfx(std::string_view name);
  void PlaySfx(const ISoundDef::SoundInfo& sound);
  // Plays a note from a rising sequence. `number` is 1-based. Beyond the highest note, the last three are repeated.
  void PlayNote(std::string_view family, int number);
  bool HasPlayedThisFrame() const;  // Returns whether a sound effect started this frame. Ignores PlaySfx(clip).
  void PlayDelayedSfx(const Clip& clip, float delay);
  void StopSfx();
  // Stops a single sound. Only works for sounds started by PlayDelayedSfx.
  void StopSfx(std::string_view clipName, bool useFade);
  void MuteSfx(bool isMuted);
  bool IsSfxMute() const { return muteSfx; }

  // Music. If the old music is still fading out, PlayMusic waits for it to end.
  void PlayMusic(std::string_view name, float delay = 0);  // Does nothing if this music is already playing.
  void PlayMusic(const ISoundDef::SoundInfo& music, float delay = 0);
  void PlayMusic(const Clip& clip, float volume, float delay = 0, float startPosition = 0);
  void LoadMusicAsync(std::string clipPath, std::function<void(Clip)> onFinished);
  void StopMusic(bool useFade, std::function<void()> onFinished = {}, float fadeTime = MUSIC_FADE_OUT_TIME);
  void PauseMusic();
  void UnPauseMusic();
  void MuteMusic(bool isMuted);
  void PushMusic();  // Saves the current music for PopMusic.
  void PopMusic();   // Goes back to the music saved by the last PushMusic.
  float MusicVolume() const { return MusicSource->Volume(); }
  void SetMusicVolume(float volume) { MusicSource->SetVolume(volume); }

  int SfxSources = 10;  // Number of audio sources for sound effects.
  Ref<Engine::AudioSource> MusicSource;
  FIELDS(SfxSources, MusicSource)

private:
  Engine::AudioSource& NextSource();
  Engine::Coroutine FadeOut(Ref<Engine::AudioSource> source, float duration);
  Engine::Coroutine EndMusic(float fadeDuration);

  static inline Ref<SoundManager> current;
  std::string soundDefPath;
  Ref<SoundDef> soundDefs;
  std::vector<Ref<Engine::AudioSource>> sfxSources;
  size_t sfxCounter = 0;        // The index of the next source to use.
  int64_t lastNamedFrame = -1;  // The last frame in which a sound effect started. Read by HasPlayedThisFrame.
  std::map<const Engine::AudioClip*, double> lastPlayTimes;
  bool muteSfx = false;
  std::vector<Clip> musicStack;
  bool musicFading = false;
  std::function<void()> delayedMusicToStart;
  // How many times each track with start positions has been played.
  std::map<std::string, size_t, std::less<>> timesStarted;
  std::vector<std::function<void()>> musicStopCallbacks;
};

}  // namespace Lib::Snd
