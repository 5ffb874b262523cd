#pragma once

namespace Engine {

double ThreadCpuTime();  // Seconds that this thread has worked, whoever else needs the processor.

}  // namespace Engine
