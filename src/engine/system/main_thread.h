#pragma once

#include <functional>

namespace Engine {

// The thread that runs the frames. Other threads can post calls, which are run on the main thread in the next frame.
class MainThread {
public:
  static bool IsCurrent();
  static void Post(std::function<void()> call);  // Can be called from any thread.
  static void RunPosted();  // Runs all calls that have been posted so far. If a call throws, the exception is logged.
};

}  // namespace Engine
