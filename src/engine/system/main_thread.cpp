#include "engine/system/main_thread.h"

#include <mutex>
#include <thread>
#include <utility>
#include <vector>

#include "engine/system/log.h"

namespace Engine {

namespace {

const std::thread::id mainThread = std::this_thread::get_id();  // The thread that starts the program.
std::mutex mutex;
std::vector<std::function<void()>> postedCalls;

}  // namespace

bool MainThread::IsCurrent() { return std::this_thread::get_id() == mainThread; }

void MainThread::Post(std::function<void()> call) {
  std::lock_guard lock(mutex);
  postedCalls.push_back(std::move(call));
}

void MainThread::RunPosted() {
  // Run the calls without holding the lock, because they may post more.
  std::vector<std::function<void()>> calls;
  {
    std::lock_guard lock(mutex);
    if (postedCalls.empty()) return;
    calls.swap(postedCalls);
  }
  for (auto& call : calls) RunGuarded("a posted call", call);
}

}  // namespace Engine
