#pragma once

#include <string>

#include "base/fields.h"
#include "engine/core/component.h"

// Films the game picture by picture. Time in it goes by the film's rate, however long each picture takes.
class FrameCapture final : public Engine::Component {
public:
  int FrameRate = 25;
  FIELDS(FrameRate)

  // Into "FOLDER/0007 shot.png" and so on. Nothing while it films.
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
