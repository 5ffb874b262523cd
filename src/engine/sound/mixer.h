#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <mutex>
#include <span>
#include <vector>

namespace Engine {

class Samples;

// Adds up everything that sounds, for the loudspeakers. Without any, time passes in silence and sounds end all the
// same.
class Mixer {
public:
  static constexpr size_t MaxVoices = 48;  // One more, and the oldest that doesn't loop gives way.

  // The knobs of one source, which all its voices obey.
  struct Channel {
    std::atomic<float> Gain = 1;
    std::atomic<bool> IsPaused = false;
    std::atomic<bool> PlaysWhilePaused = false;
    std::atomic<int> Priority = 128;
  };
  // One sound under way.
  struct Voice {
    std::shared_ptr<Samples> Sound;
    std::shared_ptr<Channel> Controls;
    float Factor = 1;
    size_t Wait = 0;  // Frames before it starts.
    bool Loops = false;
    std::atomic<bool> IsStopped = false;

    size_t At = 0;
    float Gain = -1;  // What it had last; changes go softly from there, without a click.
  };

  ~Mixer() { Close(); }
  bool Open();  // The device's loudspeakers. False when there are none.
  void Close();
  bool IsOpen() const { return device != 0; }
  // Each frame. A sound server may go, and one may come: it looks after 2 seconds, and ever more rarely while there is
  // none, for that takes a moment.
  void KeepOpen(double now);

  void Play(std::shared_ptr<Voice> voice);
  void Pause(bool on) { isPaused = on; }  // The game is in the background.

  void Mix(std::span<float> stereo);  // The next moment, left and right in turn.
  void SkipTime(double seconds);      // The same without loudspeakers.

  // Hears what passes without them. What plays on and on, as music does, is there once more by itself.
  std::function<void(std::span<const float> stereo, std::span<const float> music)> Listener;

private:
  template <class Advance>
  void Each(const Advance& advance);  // Who isn't paused. It ends when `advance` says false.
  void Limit(std::span<float> stereo);

  unsigned device = 0;
  double nextOpenAttempt = 0, pause = 0;
  std::atomic<bool> isPaused = false;
  std::mutex lock;
  std::vector<std::shared_ptr<Voice>> voices;
  float limiterGain = 1;
  double rest = 0;  // Of Pass: less than a frame of sound.
};
inline Mixer Speakers;

}  // namespace Engine
