#pragma once

#include <array>
#include <atomic>
#include <span>

namespace Engine {

// Measures the perceived loudness of the last few seconds. Like the human ear, it is more sensitive to high frequencies
// than to low ones.
class Loudness {
public:
  void AddSamples(std::span<const float> stereo);  // Left and right samples are interleaved.
  float Lufs() const;

private:
  std::array<std::array<double, 8>, 2> filterState{};  // For each channel.
  std::atomic<float> power = 0;
};
inline Loudness EffectsLoudness;  // The loudness of everything except looping sounds, such as music.

}  // namespace Engine
