#pragma once

#include <functional>
#include <string>
#include <vector>

#include "base/event.h"

namespace App::Net {

struct StepResult {
  bool IsOk = true;
  std::string Message;  // The reason for the failure, if any.
  int Code = 0;
};

// Runs steps one after the other. A step can take several frames, and reports its result to a Listener. If a step
// fails, OnFailed is called. To try again from the first step, call Boot.
class BootSequence {
public:
  using Listener = std::function<void(const StepResult&)>;
  using BootStep = std::function<void(Listener)>;

  std::vector<BootStep> Steps;
  std::function<void(const StepResult&)> OnFailed;
  Event<> OnFinished;

  // Starts with the first step. If an earlier run hasn't finished yet, it is abandoned: its late results are ignored.
  void Boot();

private:
  void RunStep(size_t step);

  int runId = 0;
  size_t currentStep = 0;
};

}  // namespace App::Net
