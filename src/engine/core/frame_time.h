#pragma once

#include <cstdint>

namespace Engine {

// The game's clock. Its time doesn't change during a frame. Use Clock for the device's current time.
struct FrameTime {
  double Now = 0;  // Game time in seconds. Stops while Scale is 0 or the game is in the background.
  float Step = 0;  // Game time since the previous frame. Not capped: if the game hangs for 3 s, the step is 3 s.
  double UnscaledNow = 0;
  float UnscaledStep = 0;
  float Scale = 1;  // Speed of game time relative to real time. Can be changed.
  int64_t Frame = 0;
  int TargetRate = 30;  // The frame rate that the host aims for. Can be changed.
  int CaptureRate = 0;  // If set, each frame advances game time by Scale / CaptureRate seconds. For recording videos.
};
inline FrameTime Time;

}  // namespace Engine
