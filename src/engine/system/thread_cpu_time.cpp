/*
 * Joins both fields of the thread's CPU clock: 2 s and 500,000,000 ns become 2.5.
 */
#include "engine/system/thread_cpu_time.h"

#include <ctime>

namespace Engine {

double ThreadCpuTime() {
  timespec time{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return double(time.tv_sec) + (double(time.tv_nsec) * 1e-9);
}

}  // namespace Engine
