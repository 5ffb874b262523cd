#pragma once

#include <string>

#include "base/fields.h"
#include "engine/core/component.h"

// Saves each frame of the game as an image, to make a video. Game time advances at the video's frame rate, no matter
// how long each frame takes.
class FrameCapture final : public Engine::Component {
public:
  int FrameRate = 25;
  FIELDS(FrameRate)

  // Saves the images as "FOLDER/0007 shot.png" and so on. Does nothing if a capture is already running.
  void Capture(const std::string& folder, int sizeFactor = 1);
  void Stop();
  bool Capturing() const { return capturing; }

  void Started() override;
  void Destroyed() override { Stop(); }

private:
  void SaveFrame();

  int savedCaptureFramerate = 0;
  bool capturing = false;
  std::string folder;
  int superSize = 1;
};
