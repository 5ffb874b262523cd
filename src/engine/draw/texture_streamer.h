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

// Loads images for the GPU strip by strip, usually on several threads and a few strips ahead. The strips' memory is
// reused, because allocating it would take longer than decompressing the images.
class TextureStreamer {
public:
  // `levels` is the number of mipmap levels to create for each image, including the largest.
  explicit TextureStreamer(int levels = TextureAtlas::Levels);
  ~TextureStreamer();
  TextureStreamer(const TextureStreamer&) = delete;

  struct Strip {
    int Page = 0, Top = 0;
    std::exception_ptr Failure;
    // Level 0 is the size that the image is stored at. The others are its mipmaps.
    const Pixels& Level(int level) const { return mips[size_t(baseMip + level)]; }
    std::vector<OpacityRow> OpacityRows;

  private:
    friend class TextureStreamer;
    void Read(const TextureAtlas::Page& page, int levels);
    int baseMip = 0;
    // Entry i contains the strip after halving its size i times.
    std::array<Pixels, TextureAtlas::MaxBaseMip + TextureAtlas::Levels> mips;
    bool isReady = false;
  };
  // Calls `callback` for each strip of these images (indices in TextureAtlas::Pages), in order and from top to bottom.
  template <class Callback>
  void Read(const std::vector<int>& pages, const Callback& callback) {
    QueuePages(pages);
    for (size_t i = 0; i < queue.size(); ++i) {
      callback(NextStrip());
      ReleaseStrip();
    }
  }

private:
  void QueuePages(const std::vector<int>& pages);
  const Strip& NextStrip();
  void ReleaseStrip();
  void RunWorker();
  bool CanRead() const { return startedCount < queue.size() && startedCount < releasedCount + strips.size(); }
  void ReadNextStrip(std::unique_lock<std::mutex>& lock);

  struct StripIndex {
    int Page, Top;
  };
  const int levels;
  std::mutex mutex;
  std::condition_variable workAvailable, stripReady;
  std::vector<StripIndex> queue;
  std::array<Strip, 5> strips;  // A ring buffer of strips that are being loaded or are ready.
  size_t startedCount = 0, releasedCount = 0;
  bool isParallel = false, isStopping = false;
  std::vector<std::thread> threads;
};

}  // namespace Engine
