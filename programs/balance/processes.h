#pragma once

#include <functional>
#include <vector>

#include "base/json.h"

// Calls `work` for each index in a process of its own, and returns the results in the order of the indices. At most
// `processes` of them run at the same time. Throws the first error once all processes have ended.
//
// Unlike the work of ParallelFor, `work` may create processes, too. It gets a copy of all memory, so only its result
// comes back. Never call this function while other threads run: a mutex that one of them holds would stay locked in the
// copy.
std::vector<Json> RunInProcesses(size_t count, int processes, const std::function<Json(size_t)>& work);
