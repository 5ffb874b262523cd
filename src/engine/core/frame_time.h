#pragma once

#include <cstdint>

namespace Engine {

// Time as game code sees it, taken once a frame. Clock has the device's own, read live.
struct FrameTime {
  double Now = 0;  // Game time in seconds. It stands at scale 0 and in the background.
  float Step = 0;  // Since the frame before, scaled and never capped: a hang of 3 s is a step of 3 s.
  double UnscaledNow = 0;
  float UnscaledStep = 0;
  float Scale = 1;  // Settable.
  int64_t Frame = 0;
  int TargetRate = 30;  // Frames a second that the host aims at. Settable.
  int CaptureRate = 0;  // When above 0, game time moves on by exactly 1/n s a frame, for films.
};
inline FrameTime Time;

}  // namespace Engine
