#include "engine/draw/texture_streamer.h"

#include <algorithm>
#include <cstring>

#include "base/error.h"

namespace Engine {

TextureStreamer::TextureStreamer(int levels) : levels(levels) {
  for (int i = 0; i < 3; ++i) threads.emplace_back([this] { RunWorker(); });
}

TextureStreamer::~TextureStreamer() {
  {
    std::scoped_lock lock(mutex);
    isStopping = true;
  }
  workAvailable.notify_all();
  for (std::thread& thread : threads) thread.join();
}

void TextureStreamer::QueuePages(const std::vector<int>& pageNumbers) {
  size_t area = 0;
  {
    std::scoped_lock lock(mutex);
    queue.clear();
    for (int number : pageNumbers) {
      const TextureAtlas::Page& page = TextureAtlas::Instance().Pages[size_t(number)];
      // Images without ReadStrip are read as a whole.
      int stripHeight = page.ReadStrip ? TextureAtlas::StripHeight : page.Height;
      for (int top = 0; top < page.Height; top += stripHeight) queue.push_back({number, top});
      area += size_t(page.Width) * size_t(page.Height);
    }
    startedCount = releasedCount = 0;
  }
  isParallel = area > 100 * 100;  // Loading one or two new glyphs is faster than waking up the threads.
  if (isParallel) workAvailable.notify_all();
}

const TextureStreamer::Strip& TextureStreamer::NextStrip() {
  std::unique_lock lock(mutex);
  const Strip& next = strips[releasedCount % strips.size()];
  while (!next.isReady) {
    if (CanRead()) ReadNextStrip(lock);  // Help instead of waiting.
    else stripReady.wait(lock);
  }
  return next;
}

void TextureStreamer::ReleaseStrip() {
  std::scoped_lock lock(mutex);
  Strip& strip = strips[releasedCount % strips.size()];
  ++releasedCount;
  strip.isReady = false;
  constexpr size_t maxSize = size_t(TextureAtlas::LayerSize) * TextureAtlas::StripHeight * 4;
  if (std::ranges::any_of(strip.mips, [](const Pixels& mip) { return mip.Data.size() > maxSize; }))
    strip.mips = {};  // The strip contained a whole image, so free its memory.
  if (isParallel && CanRead()) workAvailable.notify_one();
}

void TextureStreamer::RunWorker() {
  std::unique_lock lock(mutex);
  while (true) {
    workAvailable.wait(lock, [this] { return isStopping || CanRead(); });
    if (isStopping) return;
    ReadNextStrip(lock);
    stripReady.notify_one();
  }
}

void TextureStreamer::ReadNextStrip(std::unique_lock<std::mutex>& lock) {
  Strip& strip = strips[startedCount % strips.size()];
  strip.Page = queue[startedCount].Page;
  strip.Top = queue[startedCount].Top;
  ++startedCount;
  lock.unlock();
  strip.Read(TextureAtlas::Instance().Pages[size_t(strip.Page)], levels);
  lock.lock();
  strip.isReady = true;
}

// Averages two channels (red and blue, or green and alpha) of four pixels: two neighbours and the two below them.
static uint32_t AverageChannels(uint64_t upper, uint64_t lower) {
  constexpr uint64_t channelBits = 0x00ff00ff00ff00ff;
  uint64_t sum = (upper & channelBits) + (lower & channelBits);
  return uint32_t(((sum + (sum >> 32) + 0x00020002) >> 2) & 0x00ff00ff);  // Adds 2 to round.
}

// Reuses the memory without clearing it.
static void Resize(Pixels& image, int width, int height) {
  image.Width = width;
  image.Height = height;
  image.Data.resize(size_t(width) * size_t(height) * 4);
}

// Halves the size of an image. If its width or height is odd, the last pixels are averaged with transparent ones,
// because images in the atlas are surrounded by transparent pixels.
static void Shrink(const Pixels& image, Pixels& smaller) {
  Resize(smaller, (image.Width + 1) / 2, (image.Height + 1) / 2);
  const std::vector<uint8_t> transparentRow(image.Height % 2 ? size_t(image.Width) * 4 : 0);
  uint8_t* target = smaller.Data.data();
  for (int y = 0; y < image.Height; y += 2) {
    const uint8_t* upper = image.At(0, y);
    const uint8_t* lower = y + 1 < image.Height ? image.At(0, y + 1) : transparentRow.data();
    for (int x = 0; x < image.Width; x += 2, upper += 8, lower += 8, target += 4) {
      uint64_t upperPixels = 0, lowerPixels = 0;
      size_t bytes = x + 1 < image.Width ? 8 : 4;
      std::memcpy(&upperPixels, upper, bytes);
      std::memcpy(&lowerPixels, lower, bytes);
      uint32_t redAndBlue = AverageChannels(upperPixels, lowerPixels);
      uint32_t greenAndAlpha = AverageChannels(upperPixels >> 8, lowerPixels >> 8);
      uint32_t mixed = redAndBlue | greenAndAlpha << 8;
      std::memcpy(target, &mixed, 4);
    }
  }
}

void TextureStreamer::Strip::Read(const TextureAtlas::Page& page, int levels) {
  Failure = nullptr;
  baseMip = page.BaseMip;
  int firstMip = page.ReadMip ? baseMip : 0;  // The image from ReadMip has already been halved.
  try {
    if (page.ReadStrip) {
      Resize(mips[0], page.Width, std::min(TextureAtlas::StripHeight, page.Height - Top));
      page.ReadStrip(mips[0], Top);
    } else {
      Pixels image = page.ReadMip ? page.ReadMip(baseMip) : page.Read();
      if (image.Width > page.Width || image.Height > page.Height)  // A larger image would overwrite others.
        throw Error("the image has become larger since it was first loaded");
      std::swap(mips[size_t(firstMip)], image);
    }
    OpacityRow::FindOpacity(mips[size_t(firstMip)], OpacityRow::CellSize(page.Width, page.Height) >> firstMip,
                            OpacityRows);
    for (int i = firstMip + 1; i < baseMip + levels; ++i) Shrink(mips[size_t(i - 1)], mips[size_t(i)]);
  } catch (...) {  // The image's area in the texture stays transparent.
    Failure = std::current_exception();
  }
}

}  // namespace Engine
