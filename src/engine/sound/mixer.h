#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <mutex>
#include <span>
#include <vector>

namespace Engine {

class Samples;

// Mixes all sounds for the audio device. Without a device, nothing can be heard, but sounds still end at the right
// time.
class Mixer {
public:
  // If this many sounds are playing, a new sound replaces one of them: preferably one that doesn't loop, and among
  // those the oldest one with the highest Priority.
  static constexpr size_t MaxVoices = 48;

  // An AudioSource's settings, which apply to all of its voices.
  struct Channel {
    std::atomic<float> Gain = 1;
    std::atomic<bool> IsPaused = false;
    std::atomic<bool> PlaysWhilePaused = false;
    std::atomic<int> Priority = 128;
  };
  // A sound that is playing.
  struct Voice {
    std::shared_ptr<Samples> Sound;
    std::shared_ptr<Channel> Controls;
    float Volume = 1;
    size_t Delay = 0;  // Number of audio frames until it starts.
    bool Loops = false;
    std::atomic<bool> IsStopped = false;

    size_t Position = 0;
    // The current volume, which changes gradually to avoid clicks. If negative, the voice starts at full volume.
    float Gain = -1;
  };

  ~Mixer() { Close(); }
  bool Open();  // Opens the audio device. Returns false if there is none.
  void Close();
  bool IsOpen() const { return device != 0; }
  // Call this every frame. Reopens the audio device if a sound server has stopped or started. Checks the device every 2
  // seconds, but at increasing intervals while there is none, because each attempt to open one takes a moment.
  void EnsureOpen(double now);

  void Play(std::shared_ptr<Voice> voice);
  // Called when the game goes to the background or comes back.
  void Pause(bool shouldPause) { isPaused = shouldPause; }

  void Mix(std::span<float> stereo);  // Writes the next samples, with left and right interleaved.
  void SkipTime(double seconds);      // Advances all sounds if there is no audio device.

  // Receives all sound while there is no audio device. `music` contains only the looping sounds.
  std::function<void(std::span<const float> stereo, std::span<const float> music)> Listener;

private:
  // Calls `advance` for each voice that isn't paused. Removes the voice if it returns false.
  template <class Advance>
  void ForEachVoice(const Advance& advance);
  void LimitPeaks(std::span<float> stereo);

  unsigned device = 0;
  double nextOpenAttempt = 0, retryDelay = 0;
  std::atomic<bool> isPaused = false;
  std::mutex lock;
  std::vector<std::shared_ptr<Voice>> voices;
  float limiterGain = 1;
  double leftoverFrames = 0;  // The fraction of an audio frame left over from the last SkipTime.
};
inline Mixer Speakers;

}  // namespace Engine
