#pragma once

namespace Engine {

// A graphics context without any window or display, for headless runs and tests.
class OffscreenContext {
public:
  OffscreenContext();
  ~OffscreenContext();

private:
  void* display = nullptr;
  void* context = nullptr;
};

}  // namespace Engine
