#pragma once

#include <array>
#include <atomic>
#include <span>

namespace Engine {

// Measures how loud the last seconds were for human ears, which are more sensitive to high sounds than to low ones.
class Loudness {
public:
  void AddSamples(std::span<const float> stereo);  // Left and right samples alternate.
  float Lufs() const;

private:
  std::array<std::array<double, 8>, 2> filterState{};  // For each channel.
  std::atomic<float> power = 0;
};
inline Loudness EffectsLoudness;  // The loudness of everything except looping sounds, such as music.

}  // namespace Engine
