#pragma once

#include <functional>

namespace Engine {

// The one thread that runs game code. Others hand it their news, and it takes them up in the next frame.
class MainThread {
public:
  static bool IsCurrent();
  static void Post(std::function<void()> call);  // From any thread.
  static void RunPosted();                       // What came before this call; a call that fails is logged.
};

}  // namespace Engine
