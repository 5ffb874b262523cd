#pragma once

#include <cstdint>

namespace Engine {

// The time for game code, which doesn't change during a frame. Use Clock for the current time of the device.
struct FrameTime {
  double Now = 0;  // Game time in seconds. Stops if Scale is 0 or the game is in the background.
  float Step = 0;  // Game time since the previous frame. Not limited: if the game hangs for 3 s, the step is 3 s.
  double UnscaledNow = 0;
  float UnscaledStep = 0;
  float Scale = 1;  // How fast game time passes, compared with real time. Can be changed.
  int64_t Frame = 0;
  int TargetRate = 30;  // The frame rate that the host aims for. Can be changed.
  int CaptureRate = 0;  // If set, each frame advances game time by Scale / CaptureRate seconds. For recording videos.
};
inline FrameTime Time;

}  // namespace Engine
