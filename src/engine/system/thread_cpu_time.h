#pragma once

namespace Engine {

double ThreadCpuTime();  // This thread's CPU time in seconds. Unaffected by other threads and programs.

}  // namespace Engine
