#include "engine/sound/mixer.h"

#include <SDL2/SDL.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <tuple>

#include "engine/sound/audio_clip.h"
#include "engine/sound/loudness.h"
#include "engine/sound/samples.h"
#include "engine/system/log.h"

namespace Engine {

static void IgnoreAlsaError(const char*, int, const char*, int, const char*, ...) {}

// Without a sound card, ALSA would print several error messages whenever it is used.
static void SuppressAlsaErrors() {
  static void* library = SDL_LoadObject("libasound.so.2");
  void* setHandler = library ? SDL_LoadFunction(library, "snd_lib_error_set_handler") : nullptr;
  if (setHandler) reinterpret_cast<int (*)(decltype(&IgnoreAlsaError))>(setHandler)(&IgnoreAlsaError);
}

bool Mixer::Open() {
  SuppressAlsaErrors();
  SDL_AudioSpec spec{};
  spec.freq = AudioClip::Rate;
  spec.format = AUDIO_F32SYS;
  spec.channels = 2;
  spec.samples = 1024;
  spec.userdata = this;
  spec.callback = [](void* mixer, Uint8* buffer, int bytes) {
    static_cast<Mixer*>(mixer)->Mix({reinterpret_cast<float*>(buffer), size_t(bytes) / sizeof(float)});
  };
  if (!SDL_InitSubSystem(SDL_INIT_AUDIO)) device = SDL_OpenAudioDevice(nullptr, 0, &spec, nullptr, 0);
  if (device) SDL_PauseAudioDevice(device, 0);  // Starts playback.
  return IsOpen();
}

// Closes the audio device and the connection to the sound server, so that Open creates a new connection.
void Mixer::Close() {
  if (device) SDL_CloseAudioDevice(device);
  device = 0;
  if (SDL_WasInit(SDL_INIT_AUDIO)) SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

void Mixer::EnsureOpen(double now) {
  constexpr double minDelay = 2, maxDelay = 60;
  if (now < nextOpenAttempt) return;
  bool isFirst = nextOpenAttempt == 0, wasOpen = IsOpen();
  retryDelay = isFirst || wasOpen ? minDelay : std::min(retryDelay * 2, maxDelay);
  nextOpenAttempt = now + retryDelay;
  if (wasOpen && SDL_GetAudioDeviceStatus(device) != SDL_AUDIO_STOPPED) return;  // The device still works.
  Close();
  // Further attempts also fail while there is no device, so log only the first failure.
  if (!Open() && (isFirst || wasOpen))
    Log(Severity::Warning, std::string("Can't open an audio device, so the game is silent: ") + SDL_GetError());
}

void Mixer::Play(std::shared_ptr<Voice> voice) {
  std::lock_guard guard(lock);
  auto isPlaying = [](const auto& other) { return !other->IsStopped; };
  if (size_t(std::ranges::count_if(voices, isPlaying)) >= MaxVoices) {
    // Stop the least important voice: preferably one that doesn't loop, then the one with the highest Priority.
    auto stopPriority = [&](const auto& other) {
      return std::tuple(isPlaying(other), !other->Loops, other->Controls->Priority.load());
    };
    (*std::ranges::max_element(voices, {}, stopPriority))->IsStopped = true;
  }
  voices.push_back(std::move(voice));
}

// Adds the voice's next samples to `stereo`. Returns false if the voice has ended.
static bool MixVoice(Mixer::Voice& voice, std::span<float> stereo) {
  Samples& sound = *voice.Sound;
  size_t frames = stereo.size() / 2, firstFrame = std::min(voice.Delay, frames);
  voice.Delay -= firstFrame;
  float targetGain = voice.IsStopped ? 0 : voice.Controls->Gain * voice.Volume;
  float gain = voice.Gain < 0 ? targetGain : voice.Gain;  // If the gain is negative, the voice starts at full volume.
  // Change the volume gradually, because a sudden change would click.
  float gainStep = (targetGain - gain) / float(std::max<size_t>(frames - firstFrame, 1));
  for (size_t i = firstFrame; i < frames; i++) {
    if (voice.Position == sound.Frames && voice.Loops) voice.Position = 0;
    if (voice.Position == sound.Frames) return false;
    const int16_t* sample = sound.At(voice.Position);
    if (!sample) break;  // Not loaded yet.
    gain += gainStep;
    stereo[i * 2] += float(sample[0]) / 32768 * gain;
    // The right channel, or the only one.
    stereo[i * 2 + 1] += float(sample[sound.Channels - 1]) / 32768 * gain;
    voice.Position++;
  }
  if (firstFrame < frames) voice.Gain = targetGain;  // Otherwise, the voice hasn't started yet.
  return !voice.IsStopped;
}

// Advances a voice by this number of audio frames, without mixing it. Returns false if it has ended.
static bool SkipFrames(Mixer::Voice& voice, size_t frames) {
  size_t skippedDelay = std::min(voice.Delay, frames), length = voice.Sound->Frames;
  voice.Delay -= skippedDelay;
  voice.Position += frames - skippedDelay;
  if (voice.Loops && length > 0) voice.Position %= length;
  return voice.Position < length && !voice.IsStopped;
}

template <class Advance>
void Mixer::ForEachVoice(const Advance& advance) {
  std::lock_guard guard(lock);
  std::erase_if(voices, [&](const std::shared_ptr<Voice>& voice) {
    bool isVoicePaused = voice->Controls->IsPaused || (isPaused && !voice->Controls->PlaysWhilePaused);
    if (!isVoicePaused) return !advance(*voice);
    voice->Gain = 0;  // When the pause ends, the sound fades in, to avoid a click.
    return voice->IsStopped.load();
  });
}

void Mixer::Mix(std::span<float> stereo) {
  std::ranges::fill(stereo, 0.f);
  // Looping sounds, such as music, are added last, because EffectsLoudness doesn't include them.
  ForEachVoice([&](Voice& voice) { return voice.Loops || MixVoice(voice, stereo); });
  EffectsLoudness.AddSamples(stereo);
  ForEachVoice([&](Voice& voice) { return !voice.Loops || MixVoice(voice, stereo); });
  LimitPeaks(stereo);
}

// Reduces the volume while many loud sounds play at once, to avoid distortion from clipping.
void Mixer::LimitPeaks(std::span<float> stereo) {
  constexpr float maxPeak = 0.98f;
  for (size_t i = 0; i + 1 < stereo.size(); i += 2) {
    float peak = std::max(std::abs(stereo[i]), std::abs(stereo[i + 1]));
    limiterGain += (1 - limiterGain) * 0.0001f;  // Slowly returns to full volume.
    if (peak * limiterGain > maxPeak) limiterGain = maxPeak / peak;
    stereo[i] *= limiterGain;
    stereo[i + 1] *= limiterGain;
  }
}

void Mixer::SkipTime(double seconds) {
  leftoverFrames += seconds * AudioClip::Rate;
  auto frames = size_t(leftoverFrames);
  leftoverFrames -= double(frames);
  // Without a listener, the sounds aren't mixed, but they still have to end at the right time.
  if (!Listener) return ForEachVoice([&](Voice& voice) { return SkipFrames(voice, frames); });
  std::vector<float> stereo(frames * 2), music(frames * 2);
  ForEachVoice([&](Voice& voice) { return MixVoice(voice, voice.Loops ? music : stereo); });
  EffectsLoudness.AddSamples(stereo);
  std::ranges::transform(stereo, music, stereo.begin(), std::plus());
  LimitPeaks(stereo);
  Listener(stereo, music);
}

}  // namespace Engine
