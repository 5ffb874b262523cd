#pragma once

#include <array>
#include <atomic>
#include <span>

namespace Engine {

// How loud it has been in the last seconds, as ears hear it: they mind what is high, and not what is deep.
class Loudness {
public:
  void AddSamples(std::span<const float> stereo);  // The next moment, left and right in turn.
  float Lufs() const;

private:
  std::array<std::array<double, 8>, 2> filterState{};  // Of each side.
  std::atomic<float> power = 0;
};
inline Loudness Effects;  // All that sounds, without the music.

}  // namespace Engine
