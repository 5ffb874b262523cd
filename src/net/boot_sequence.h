#pragma once

#include <functional>
#include <string>
#include <vector>

#include "base/event.h"

namespace App::Net {

// The result of a step.
struct StepResult {
  bool IsOk = true;
  std::string Message;  // The reason if the step has failed.
  int Code = 0;
};

// Runs steps one after the other. Each step may take several frames, and then calls its Listener. If a step fails,
// OnFailed is called. The sequence then has to start over with Boot.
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
