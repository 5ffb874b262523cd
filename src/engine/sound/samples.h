#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <thread>
#include <vector>

namespace Engine {

// What a clip sounds like, for the mixer's thread.
struct Samples {
  int Channels = 1;
  size_t Frames = 0;
  std::vector<int16_t> Data;
  std::atomic<size_t> Ready = 0;  // How many frames have been read so far.
  std::jthread Reader;            // Of the others.

  float At(size_t frame, int channel) const { return float(Data[frame * size_t(Channels) + size_t(channel % Channels)]) / 32768; }
};

}  // namespace Engine
