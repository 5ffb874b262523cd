/*
 * Turns a clip and the source's settings into voices for the mixer. Voices from one source share
 * its channel, so a change to gain or pause also reaches sounds that are already playing. The
 * mixer owns the voices and this class keeps weak pointers, which lock to null once a voice has
 * been removed. Stopping only sets a flag, and the mixer then fades the voice out and drops it.
 */
#include "engine/sound/audio_source.h"

#include <algorithm>

#include "engine/sound/samples.h"

namespace Engine {

void AudioSource::SetClip(Ref<const AudioClip> newClip) {
  if (newClip == clip) return;
  if (auto voice = clipVoice.lock()) voice->IsStopped = true;
  clipVoice.reset();
  clip = newClip;
}

void AudioSource::SetVolume(float newVolume) {
  volume = newVolume;
  ApplyFields();
}

void AudioSource::Mute(bool shouldMute) {
  isMuted = shouldMute;
  ApplyFields();
}

void AudioSource::ApplyFields() {
  channel->Gain = isMuted ? 0 : std::clamp(volume, 0.f, 1.f);
  channel->PlaysWhilePaused = PlaysWhilePaused;
  channel->Priority = Priority;
}

void AudioSource::Play(float delay, float startTime) {
  if (!clip) return;
  if (auto voice = clipVoice.lock()) voice->IsStopped = true;
  // The pause belongs to the shared channel, so this also resumes one-shots that were paused.
  channel->IsPaused = false;
  clipVoice = StartVoice(*clip, /*volumeFactor*/ 1, delay, startTime, Loop);
}

void AudioSource::PlayOnce(const Ref<const AudioClip>& sound, float volumeFactor) {
  if (!sound) return;
  // Forget voices that have ended, or the list would grow with each sound.
  std::erase_if(oneShots, [](const auto& voice) { return voice.expired(); });
  oneShots.push_back(StartVoice(*sound, volumeFactor, /*delay*/ 0, /*startTime*/ 0, /*loops*/ false));
}

std::shared_ptr<Mixer::Voice> AudioSource::StartVoice(const AudioClip& sound, float volumeFactor, float delay,
                                                      float startTime, bool loops) {
  ApplyFields();
  auto voice = std::make_shared<Mixer::Voice>();
  voice->Sound = sound.OpenSamples();
  voice->Controls = channel;
  voice->Volume = volumeFactor;
  voice->Delay = size_t(std::max(delay, 0.f) * AudioClip::Rate);
  // The mixer tests Position and Frames for equality, so a start time past the end must be cut to
  // Frames. Such a voice ends at once, or starts over if it loops.
  voice->Position = std::min(size_t(std::max(startTime, 0.f) * AudioClip::Rate), voice->Sound->Frames);
  voice->Loops = loops;
  if (voice->Position > 0) voice->Gain = 0;  // Fade in, because a sound that starts in the middle would click.
  if (!isMuted) Started(sound, delay);
  Speakers.Play(voice);
  return voice;
}

void AudioSource::Stop() {
  oneShots.push_back(clipVoice);  // Stop the clip together with the other sounds.
  for (const auto& voice : oneShots) {
    if (auto playingVoice = voice.lock()) playingVoice->IsStopped = true;
  }
  oneShots.clear();
  clipVoice.reset();
  channel->IsPaused = false;
}

void AudioSource::Pause() { channel->IsPaused = true; }
void AudioSource::Resume() { channel->IsPaused = false; }

bool AudioSource::IsPlaying() const {
  auto voice = clipVoice.lock();
  return voice && !voice->IsStopped && !channel->IsPaused;
}

}  // namespace Engine
