#pragma once

#include <array>
#include <condition_variable>
#include <cstddef>
#include <exception>
#include <mutex>
#include <thread>
#include <vector>

#include "engine/draw/opacity_row.h"
#include "engine/draw/pixels.h"
#include "engine/draw/texture_atlas.h"

namespace Engine {

// Threads that get pictures ready for the graphics card, strip by strip and a few ahead of whoever takes them. Strips lie
// in memory that stays: to get it anew would take longer than to unpack them.
class TextureStreamer {
public:
  TextureStreamer();
  ~TextureStreamer();
  TextureStreamer(const TextureStreamer&) = delete;

  struct Strip {
    int Page = 0, Top = 0;
    std::exception_ptr Failure;
    // As it lies on the card, then its smaller copies.
    const Pixels& Level(int level) const { return mips[size_t(baseMip + level)]; }
    std::vector<OpacityRow> OpacityRows;

  private:
    friend class TextureStreamer;
    void Read(const TextureAtlas::Page& page);
    int baseMip = 0;
    std::array<Pixels, TextureAtlas::MaxBaseMip + TextureAtlas::Levels> mips;  // Each half as large as the one before.
    bool isReady = false;
  };
  // All strips of these pages, one after the other, from the top of each.
  template <class Take>
  void Read(const std::vector<int>& pages, const Take& take) {
    QueuePages(pages);
    for (size_t i = 0; i < wanted.size(); ++i) {
      take(Next());
      Free();
    }
  }

private:
  void QueuePages(const std::vector<int>& pages);
  const Strip& Next();
  void Free();
  void RunWorker();
  bool CanRead() const { return startedCount < wanted.size() && startedCount < taken + strips.size(); }
  void ReadOne(std::unique_lock<std::mutex>& lock);

  struct StripIndex {
    int Page, Top;
  };
  std::mutex mutex;
  std::condition_variable workAvailable, isReady;
  std::vector<StripIndex> wanted;
  std::array<Strip, 5> strips;  // Those that are being read or wait, in a circle.
  size_t startedCount = 0, taken = 0;
  bool isParallel = false, isOver = false;
  std::vector<std::thread> threads;
};

}  // namespace Engine
