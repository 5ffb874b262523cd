#pragma once

#include <array>
#include <condition_variable>
#include <cstddef>
#include <exception>
#include <mutex>
#include <thread>
#include <vector>

#include "engine/draw/cells.h"
#include "engine/draw/pixels.h"
#include "engine/draw/stack.h"

namespace Engine {

// Threads that get pictures ready for the graphics card, strip by strip and a few ahead of whoever takes them. Strips lie
// in memory that stays: to get it anew would take longer than to unpack them.
class Readers {
public:
  Readers();
  ~Readers();
  Readers(const Readers&) = delete;

  struct Strip {
    int Page = 0, Top = 0;
    std::exception_ptr Failure;
    // As it lies on the card, then its smaller copies.
    const Pixels& Level(int level) const { return sizes[size_t(halved + level)]; }
    std::vector<CellRow> Cells;

  private:
    friend class Readers;
    void Read(const Stack::Page& page);
    int halved = 0;
    std::array<Pixels, Stack::MostHalved + Stack::Levels> sizes;  // Each half as large as the one before.
    bool isReady = false;
  };
  // All strips of these pages, one after the other, from the top of each.
  template <class Take>
  void Read(const std::vector<int>& pages, const Take& take) {
    Begin(pages);
    for (size_t i = 0; i < wanted.size(); ++i) {
      take(Next());
      Free();
    }
  }

private:
  void Begin(const std::vector<int>& pages);
  const Strip& Next();
  void Free();
  void Work();
  bool CanRead() const { return begun < wanted.size() && begun < taken + strips.size(); }
  void ReadOne(std::unique_lock<std::mutex>& lock);

  struct Place {
    int Page, Top;
  };
  std::mutex mutex;
  std::condition_variable isWanted, isReady;
  std::vector<Place> wanted;
  std::array<Strip, 5> strips;  // Those that are being read or wait, in a circle.
  size_t begun = 0, taken = 0;
  bool hasHelp = false, isOver = false;
  std::vector<std::thread> threads;
};

}  // namespace Engine
