#pragma once

#include <array>
#include <condition_variable>
#include <exception>
#include <mutex>
#include <span>
#include <thread>
#include <vector>

#include "engine/draw/pixels.h"
#include "engine/draw/stack.h"

namespace Engine {

// Threads that get pictures ready for the graphics card, a few ahead of whoever takes them.
class Readers {
public:
  Readers();
  ~Readers();
  Readers(const Readers&) = delete;

  struct Copies {
    std::array<Pixels, Stack::Levels> Levels;  // A picture as it lies on the card, then its smaller copies.
    std::exception_ptr Failure;
  };
  // Waits for each of these in turn.
  template <class Take>
  void Read(const std::vector<int>& pages, const Take& take) {
    Begin(pages);
    for (size_t i = 0; i < pages.size(); ++i) take(pages[i], Next());
  }

private:
  void Begin(const std::vector<int>& pages);
  Copies Next();
  void Work();
  static Copies ReadOne(const Stack::Page& page);

  static constexpr size_t most = 6;  // Pictures that wait, for the memory's sake.
  struct Slot {
    Copies Made;
    bool IsReady = false;
  };
  std::mutex mutex;
  std::condition_variable wanted, ready;
  std::vector<int> pages;
  std::vector<Slot> slots{most};
  size_t begun = 0, taken = 0;
  bool isOver = false;
  std::vector<std::thread> threads;
};

}  // namespace Engine
