#include "engine/draw/readers.h"

#include <algorithm>
#include <utility>

namespace Engine {

Readers::Readers() {
  for (int i = 0; i < 3; ++i) threads.emplace_back([this] { Work(); });
}

Readers::~Readers() {
  {
    std::scoped_lock lock(mutex);
    isOver = true;
  }
  wanted.notify_all();
  for (std::thread& thread : threads) thread.join();
}

void Readers::Begin(const std::vector<int>& which) {
  {
    std::scoped_lock lock(mutex);
    pages = which;
    begun = taken = 0;
  }
  // A new letter or two are made sooner than somebody wakes up.
  size_t area = 0;
  for (int page : which) {
    const Stack::Page& one = Stack::Instance().Pages[size_t(page)];
    area += size_t(one.Width) * size_t(one.Height);
  }
  if (area > 100 * 100) wanted.notify_all();
}

Readers::Copies Readers::Next() {
  std::unique_lock lock(mutex);
  Slot& slot = slots[taken % most];
  if (begun == taken) {  // Nobody has come to it yet.
    const Stack::Page& page = Stack::Instance().Pages[size_t(pages[begun++])];
    lock.unlock();
    Copies made = ReadOne(page);
    lock.lock();
    ++taken;
    return made;
  }
  ready.wait(lock, [&] { return slot.IsReady; });
  slot.IsReady = false;
  ++taken;
  wanted.notify_one();
  return std::exchange(slot.Made, {});
}

void Readers::Work() {
  std::unique_lock lock(mutex);
  while (true) {
    wanted.wait(lock, [this] { return isOver || (begun < pages.size() && begun < taken + most); });
    if (isOver) return;
    size_t mine = begun++;
    const Stack::Page& page = Stack::Instance().Pages[size_t(pages[mine])];
    lock.unlock();
    Copies made = ReadOne(page);
    lock.lock();
    slots[mine % most] = {std::move(made), true};
    ready.notify_one();
  }
}

Readers::Copies Readers::ReadOne(const Stack::Page& page) {
  Copies copies;
  int width = page.TakenWidth() << page.Halved, height = page.TakenHeight() << page.Halved;
  int levels = Stack::Levels + page.Halved;
  size_t size = 0, begin = 0;
  for (int level = 0; level < levels; ++level) {
    if (level == page.Halved) begin = size;
    size += size_t(width >> level) * size_t(height >> level) * 4;
  }
  copies.Data.resize(size);
  try {
    Pixels pixels = page.Read();
    for (int y = 0; y < std::min(page.Height, pixels.Height); ++y) {
      std::copy_n(pixels.At(0, y), size_t(std::min(page.Width, pixels.Width)) * 4,
                  &copies.Data[size_t(y) * size_t(width) * 4]);
    }
  } catch (...) {  // Its place stays clear.
    copies.Failure = std::current_exception();
    return copies;
  }
  const uint8_t* from = copies.Data.data();
  uint8_t* to = copies.Data.data() + size_t(width) * size_t(height) * 4;
  for (int level = 1; level < levels; ++level) {
    size_t row = size_t(width >> (level - 1)) * 4;
    for (int y = 0; y < height >> level; ++y, from += row) {  // Over the lower one of the two.
      for (int x = 0; x < width >> level; ++x, from += 8) {
        for (int c = 0; c < 4; ++c)
          *to++ = uint8_t((from[c] + from[c + 4] + from[row + c] + from[row + c + 4] + 2) / 4);
      }
    }
  }
  copies.Data.erase(copies.Data.begin(), copies.Data.begin() + std::ptrdiff_t(begin));
  return copies;
}

}  // namespace Engine
