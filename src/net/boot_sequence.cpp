#include "net/boot_sequence.h"

namespace App::Net {

void BootSequence::Boot() {
  runId++;
  RunStep(0);
}

void BootSequence::RunStep(size_t step) {
  currentStep = step;
  if (step == Steps.size()) {
    OnFinished();
    return;
  }
  int stepRunId = runId;
  Listener listener = [this, step, stepRunId](const StepResult& result) {
    // Ignore results from an abandoned run, and from steps that have already succeeded.
    if (stepRunId != runId || step != currentStep) return;
    if (result.IsOk) RunStep(step + 1);
    else OnFailed(result);
  };
  try {
    Steps[step](listener);
  } catch (const std::exception& error) {
    // If this step has already finished, the error comes from code that ran after it, such as the next step. Rethrow
    // it, because this step hasn't failed.
    if (stepRunId != runId || step != currentStep) throw;
    listener({.IsOk = false, .Message = error.what(), .Code = -1});
  }
}

}  // namespace App::Net
