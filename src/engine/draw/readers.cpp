/*
 * Reads pictures on three threads and hands them out in the order of the list given to Begin.
 * Workers claim pages by raising `begun`, and put each result into a ring of `most` slots. Next
 * takes the results one by one and raises `taken`, which lets the workers go on. The mutex guards
 * this shared state, but is released while a picture is read. Call Next at most once per page, and
 * take all pages before the next Begin, or late results would land in the new list's slots.
 */
#include "engine/draw/readers.h"

#include <utility>

#include "base/error.h"

namespace Engine {

Readers::Readers() {
  for (int i = 0; i < 3; ++i) threads.emplace_back([this] { Work(); });
}

Readers::~Readers() {
  {
    // The lock has to be released before join, because workers need it to see isOver.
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
  // Next reads pages itself if no worker has claimed them, so nothing gets stuck without this
  // call.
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
  // Another page may finish first, so this checks the slot of the page that is due.
  ready.wait(lock, [&] { return slot.IsReady; });
  slot.IsReady = false;
  ++taken;
  wanted.notify_one();
  return std::exchange(slot.Made, {});
}

void Readers::Work() {
  std::unique_lock lock(mutex);
  while (true) {
    // The limit keeps a worker from overwriting a slot whose result hasn't been taken.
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

// Beside a picture all is clear on the card, and its edge mixes with that.
static Pixels Smaller(const Pixels& picture) {
  // An odd last row or column is averaged with clear pixels: an opaque 255 becomes 128 at the edge
  // and 64 in an odd corner.
  Pixels smaller((picture.Width + 1) / 2, (picture.Height + 1) / 2);
  const std::vector<uint8_t> clear(picture.Height % 2 ? size_t(picture.Width) * 4 : 0);
  uint8_t* to = smaller.Data.data();
  for (int y = 0; y < picture.Height; y += 2) {
    const uint8_t* upper = picture.At(0, y);
    const uint8_t* lower = y + 1 < picture.Height ? picture.At(0, y + 1) : clear.data();
    for (int x = 0; x < picture.Width / 2; ++x, upper += 8, lower += 8) {
      for (int c = 0; c < 4; ++c) *to++ = uint8_t((upper[c] + upper[c + 4] + lower[c] + lower[c + 4] + 2) / 4);
    }
    // Both pointers have now reached the odd last column.
    if (picture.Width % 2) {
      for (int c = 0; c < 4; ++c) *to++ = uint8_t((upper[c] + lower[c] + 2) / 4);
    }
  }
  return smaller;
}

Readers::Copies Readers::ReadOne(const Stack::Page& page) {
  Copies copies;
  try {
    copies.Levels[0] = page.Read();
    if (copies.Levels[0].Width > page.Width || copies.Levels[0].Height > page.Height)  // It would lie on others.
      throw Error("a picture has become larger than it was when the game first saw it");
    for (int i = 0; i < page.Halved; ++i) copies.Levels[0] = Smaller(copies.Levels[0]);
    for (size_t i = 1; i < copies.Levels.size(); ++i) copies.Levels[i] = Smaller(copies.Levels[i - 1]);
  } catch (...) {  // Its place stays clear.
    // An exception that left a worker would end the program. Levels may be partly filled here, so
    // check Failure before using them.
    copies.Failure = std::current_exception();
  }
  return copies;
}

}  // namespace Engine
