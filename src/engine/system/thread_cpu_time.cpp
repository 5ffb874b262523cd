#include "engine/system/thread_cpu_time.h"

#include <ctime>

namespace Engine {

double ThreadCpuTime() {
  timespec worked{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &worked);
  return double(worked.tv_sec) + (double(worked.tv_nsec) * 1e-9);
}

}  // namespace Engine
