#include "net/boot_sequence.h"

namespace App::Net {

void BootSequence::Boot() {
  runId++;
  Run(0);
}

void BootSequence::Run(size_t step) {
  current = step;
  if (step == Steps.size()) {
    OnFinished();
    return;
  }
  int startedRun = this->runId;
  Listener listener = [this, step, startedRun](const StepResult& result) {
    if (startedRun != this->runId || step != current) return;
    if (result.IsOk) Run(step + 1);
    else OnFailed(result);
  };
  try {
    Steps[step](listener);
  } catch (const std::exception& error) {
    if (startedRun != this->runId || step != current) throw;  // Thrown by a later step, which this one has started.
    listener({.IsOk = false, .Message = error.what(), .Code = -1});
  }
}

}  // namespace App::Net
