#pragma once

#include <functional>
#include <string>
#include <vector>

#include "base/event.h"

namespace App::Net {

// How a step ended.
struct StepResult {
  bool IsOk = true;
  std::string Message;  // What the player reads when it failed.
  int Code = 0;
};

// Steps that run one after the other, each taking the time it needs. One that fails shows why, and confirming that
// starts all over.
class BootSequence {
public:
  using Listener = std::function<void(const StepResult&)>;
  using BootStep = std::function<void(Listener)>;

  std::vector<BootStep> Steps;
  std::function<void(const StepResult&)> OnFailed;
  Event<> OnFinished;

  void Boot();  // From the first step, also when it's under way: what an older run still reports is ignored.

private:
  void Run(size_t step);

  int runId = 0;
  size_t current = 0;
};

}  // namespace App::Net
