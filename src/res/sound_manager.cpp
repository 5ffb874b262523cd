/*
 * Plays sound effects on a ring of audio sources and music on a single one. Named effects get
 * their variant and volume from the table and are dropped if they repeat too soon, while effects
 * given as clips go straight to a source. Music requests end in PlayMusic(clip), which starts the
 * clip or, during a fade, leaves it for EndMusic. Init must run first, because it sets the table's
 * path and creates the effect sources.
 */
#include "res/sound_manager.h"

#include <algorithm>
#include <utility>

#include "engine/core/frame_time.h"
#include "engine/core/random.h"
#include "engine/core/world.h"
#include "res/resource_manager.h"

namespace Lib::Snd {

using Engine::AudioSource;

Ref<SoundManager> SoundManager::CreateInstance() {
  return Res::ResourceManager::Current()->Instantiate<SoundManager>("Prefabs/Lib/Snd/SoundManager");
}

void SoundManager::Init(std::string path) {
  soundDefPath = std::move(path);
  for (const Ref<AudioSource>& source : sfxSources) source->Destroy();
  sfxSources.clear();
  musicStack.clear();
  for (int i = 0; i < SfxSources; i++) {
    Ref<AudioSource> source = sfxSources.emplace_back(Owner()->Add<AudioSource>());
    source->PlaysWhilePaused = true;
    source->Priority = 0;  // The highest priority. If too many sounds play at once, others are stopped first.
  }
}

void SoundManager::LoadSoundDef() {
  Ref<Engine::Object> table = Res::ResourceManager::Current()->LoadPrefab(soundDefPath);
  if (table) soundDefs = table->Get<SoundDef>();
}

Engine::Coroutine SoundManager::UpdateMe() {
  return Res::ResourceManager::Current()->LoadPrefab(soundDefPath, [this](const Ref<Engine::Object>& table) {
    if (table) soundDefs = table->Get<SoundDef>();
  });
}

AudioSource& SoundManager::NextSource() {
  // at() throws if there are no sources, so the modulo below never divides by zero. With ten
  // sources, 0 follows 9.
  AudioSource& source = *sfxSources.at(sfxCounter);
  sfxCounter = (sfxCounter + 1) % sfxSources.size();
  return source;
}

void SoundManager::PlaySfx(const Clip& clip, float volume) {
  if (!muteSfx) NextSource().PlayOnce(clip, volume);
}

bool SoundManager::IsDuplicate(const Clip& clip) {
  constexpr double minInterval = 0.05;  // If ten units strike at the same time, one sound is enough.
  auto [lastPlay, isNew] = lastPlayTimes.try_emplace(clip.Get(), Engine::Time.Now);
  // A first play has just stored the current time, so without isNew it would count as its own
  // repeat. Dropped requests don't move the stored time: of requests at 0, 0.03 and 0.06 s, the
  // first and third play.
  if (!isNew && Engine::Time.Now - lastPlay->second < minInterval) return true;
  lastPlay->second = Engine::Time.Now;
  return false;
}

void SoundManager::PlaySfx(std::string_view name) {
  if (muteSfx || !soundDefs || name.empty()) return;
  int count = soundDefs->GetSfxCount(name);
  std::string variant(name);
  // If the table contains Hit1, Hit2 and Hit3, "Hit" plays one of them.
  if (count > 1) variant += std::to_string(1 + Engine::Random.Int(count));
  if (const SoundDef::SoundInfo* info = soundDefs->GetSfxClipInfo(variant)) return PlaySfx(*info);
  Engine::World::Current().ReportProblem("there is no sound \"" + variant + "\"");
}

void SoundManager::PlaySfx(const ISoundDef::SoundInfo& sound) {
  // Set before the checks, so that a request dropped as a repeat still counts for
  // HasPlayedThisFrame.
  lastNamedFrame = Engine::Time.Frame;
  if (!muteSfx && !IsDuplicate(sound.Clip)) NextSource().PlayOnce(sound.Clip, sound.Volume);
}

void SoundManager::PlayNote(std::string_view family, int number) {
  constexpr int repeatedNotes = 3;
  int noteCount = soundDefs ? soundDefs->GetSfxCount(family) : 0;
  // After the highest note, repeat the last three.
  if (number > noteCount) number = noteCount - (number - noteCount) % repeatedNotes;
  std::string name(family);
  // With eight notes, 9, 10, 11 and 12 have become 7, 6, 8 and 7. With two notes, 4 has become 0,
  // which is raised to 1. An empty family must not reach std::clamp, whose bounds would be 1 and
  // 0.
  if (noteCount > 1) name += std::to_string(std::clamp(number, 1, noteCount));  // A single note has no number.
  PlaySfx(name);
}

bool SoundManager::HasPlayedThisFrame() const { return lastNamedFrame == Engine::Time.Frame; }

void SoundManager::PlayDelayedSfx(const Clip& clip, float delay) {
  if (delay == 0) lastNamedFrame = Engine::Time.Frame;  // Read by HasPlayedThisFrame.
  if (muteSfx) return;
  AudioSource* source = &NextSource();
  // Look for a free source, so that no sound is cut off.
  for (int i = 1; i < SfxSources && source->IsPlaying(); i++) source = &NextSource();
  // If nine of ten sources are busy, the tenth is taken unchecked, and its clip is replaced.
  source->SetClip(clip);
  source->Play(delay);
}

void SoundManager::StopSfx() {
  for (const Ref<AudioSource>& source : sfxSources) {
    source->Stop();
    source->SetClip(nullptr);
  }
}

void SoundManager::StopSfx(std::string_view clipName, bool useFade) {
  for (const Ref<AudioSource>& source : sfxSources) {
    if (!source->IsPlaying() || source->Clip()->Name() != clipName) continue;
    Engine::Run(this, FadeOut(source, useFade ? MUSIC_FADE_OUT_TIME : 0));
    return;
  }
}

void SoundManager::MuteSfx(bool isMuted) {
  muteSfx = isMuted;
  for (const Ref<AudioSource>& source : sfxSources) source->Mute(isMuted);
}

// Fades out and stops a source, and then restores its volume for the next sound.
Engine::Coroutine SoundManager::FadeOut(Ref<AudioSource> source, float duration) {
  float originalVolume = source->Volume();
  float remainingTime = duration;
  // A fade of 0.2 s in steps of 0.05 s takes a volume of 0.8 through 0.6, 0.4 and 0.2 to 0. A
  // duration of 0 skips the loop and its division. Clearing the clip, as StopSfx() does, ends the
  // fade early.
  while (remainingTime > 0 && source->Clip()) {
    remainingTime -= Engine::Time.Step;
    source->SetVolume(std::max(remainingTime, 0.f) / duration * originalVolume);
    co_await Engine::NextFrame();
  }
  source->Stop();
  source->SetClip(nullptr);
  source->SetVolume(originalVolume);
}

void SoundManager::PlayMusic(std::string_view name, float delay) {
  const SoundDef::SoundInfo* info = soundDefs && !name.empty() ? soundDefs->GetMusicClipInfo(name) : nullptr;
  if (info) PlayMusic(*info, delay);
}

void SoundManager::PlayMusic(const ISoundDef::SoundInfo& music, float delay) {
  // Captures a copy of `music`, because after LoadMusicAsync this can run when the caller's object
  // is gone.
  auto playUnlessAlreadyPlaying = [this, music, delay](const Clip& clip) {
    const Clip& currentClip = MusicSource->Clip();
    bool isSameMusic = clip && currentClip && currentClip->Name() == clip->Name();
    if (isSameMusic && !musicFading) return;  // If the music is fading out, start it again.
    float startPosition = 0;
    if (!music.Starts.empty()) {
      // Start at a different position each time.
      size_t& playCount = timesStarted[music.Name];
      // With starts at 0, 30 and 60 s, the fourth playback begins at 0 again.
      startPosition = music.Starts[playCount % music.Starts.size()];
      playCount++;
    }
    PlayMusic(clip, music.Volume, delay, startPosition);
  };
  if (music.Clip) playUnlessAlreadyPlaying(music.Clip);
  else LoadMusicAsync(music.ClipName, playUnlessAlreadyPlaying);
}

void SoundManager::LoadMusicAsync(std::string clipPath, std::function<void(Clip)> onFinished) {
  Engine::Run(this, Res::ResourceManager::Current()->LoadAsync<const Engine::AudioClip>(std::move(clipPath),
                                                                                        std::move(onFinished)));
}

void SoundManager::PlayMusic(const Clip& clip, float volume, float delay, float startPosition) {
  if (!clip) return;
  if (musicFading) {
    // If the clip started now, the running fade would change its volume and then remove it. A
    // newer request replaces this one. The copied Ref stays valid after PopMusic removes its entry
    // from the stack.
    delayedMusicToStart = [=, this] { PlayMusic(clip, volume, delay, startPosition); };
    return;
  }
  MusicSource->SetClip(clip);
  MusicSource->SetVolume(volume);
  MusicSource->Play(delay, startPosition);
}

void SoundManager::StopMusic(bool useFade, std::function<void()> onFinished, float fadeTime) {
  // Drops music that was queued during a fade, so the last call wins. A fade that is already
  // running keeps its own duration, and its end also runs this callback.
  delayedMusicToStart = {};
  if (onFinished) musicStopCallbacks.push_back(std::move(onFinished));
  if (!musicFading) Engine::Run(this, EndMusic(useFade && MusicSource->Clip() ? fadeTime : 0));
}

Engine::Coroutine SoundManager::EndMusic(float fadeDuration) {
  musicFading = true;
  if (fadeDuration > 0) co_await FadeOut(MusicSource, fadeDuration);
  MusicSource->SetClip(nullptr);
  // Cleared before the callbacks, so that music they start isn't queued. std::exchange empties the
  // list first, so a callback can call StopMusic without changing the list in this loop.
  musicFading = false;
  for (const auto& callback : std::exchange(musicStopCallbacks, {})) callback();
  if (auto startNextMusic = std::exchange(delayedMusicToStart, {})) startNextMusic();
}

void SoundManager::PauseMusic() {
  if (MusicSource->Clip()) MusicSource->Pause();
}

void SoundManager::UnPauseMusic() {
  if (MusicSource->Clip()) MusicSource->Resume();
}

void SoundManager::MuteMusic(bool isMuted) { MusicSource->Mute(isMuted); }

void SoundManager::PushMusic() {
  if (MusicSource->Clip()) musicStack.push_back(MusicSource->Clip());
}

void SoundManager::PopMusic() {
  if (musicStack.empty()) return;
  // The 1 is the volume, not a delay. Only the clip was saved, so it restarts from its beginning.
  PlayMusic(musicStack.back(), 1);
  musicStack.pop_back();
}

}  // namespace Lib::Snd
