#pragma once

namespace Engine {

// An OpenGL context without a window or display, for headless runs and tests.
class OffscreenContext {
public:
  OffscreenContext();
  ~OffscreenContext();

private:
  void* display = nullptr;
  void* context = nullptr;
};

}  // namespace Engine
