#include "base/ref.h"

#include <cxxabi.h>

#include <cstdlib>
#include <mutex>
#include <string>
#include <vector>

namespace {

// Shared by all threads: tests run the server in the same process as the game, and it has Tracked objects, too.
struct Slots {
  std::mutex lock;
  std::vector<uint32_t> free;
  uint32_t used = 1;  // Slot 0 is reserved for empty handles.
};

Slots& AllSlots() {
  // Never destroyed, because static Tracked objects may be destroyed later than this one would be.
  static Slots* slots = new Slots;
  return *slots;
}

}  // namespace

uint32_t LifetimeToken::generations[MaxSlots];

Tracked::Tracked() {
  Slots& slots = AllSlots();
  std::lock_guard guard(slots.lock);
  if (!slots.free.empty()) {
    slot = slots.free.back();
    slots.free.pop_back();
  } else {
    if (slots.used == LifetimeToken::MaxSlots)
      throw Error("more than " + std::to_string(LifetimeToken::MaxSlots) + " Tracked objects exist at the same time");
    slot = slots.used++;
  }
  std::atomic_ref current(LifetimeToken::generations[slot]);
  if (current.load(std::memory_order_relaxed) == 0) current.store(1, std::memory_order_relaxed);
  generation = current.load(std::memory_order_relaxed);
}

Tracked::~Tracked() {
  InvalidateRefs();
  Slots& slots = AllSlots();
  std::lock_guard guard(slots.lock);
  slots.free.push_back(slot);
}

void Tracked::InvalidateRefs() {
  if (generation == 0) return;
  std::atomic_ref(LifetimeToken::generations[slot]).store(generation + 1, std::memory_order_relaxed);
  generation = 0;
}

void ThrowNullRef(const char* type) {
  char* name = abi::__cxa_demangle(type, nullptr, nullptr, nullptr);
  Error error(std::string(name ? name : type) + " is null or has been destroyed");
  std::free(name);
  throw error;
}
