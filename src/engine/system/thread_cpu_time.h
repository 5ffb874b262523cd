#pragma once

namespace Engine {

double ThreadCpuTime();  // CPU time of this thread in seconds. Other threads and programs don't affect it.

}  // namespace Engine
