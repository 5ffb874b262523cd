#pragma once

namespace Engine {

double WorkTime();  // Seconds that this thread has worked, whoever else needs the processor.

}  // namespace Engine
