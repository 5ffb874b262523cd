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
  int run = this->runId;
  Listener listen = [this, step, run](const StepResult& result) {
    if (run != this->runId || step != current) return;
    if (result.IsOk) Run(step + 1);
    else OnFailed(result);
  };
  try {
    Steps[step](listen);
  } catch (const std::exception& error) {
    if (run != this->runId || step != current) throw;  // Thrown by a later step, which this one has started.
    listen({.IsOk = false, .Message = error.what(), .Code = -1});
  }
}

}  // namespace App::Net
