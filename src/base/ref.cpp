#include "base/ref.h"

#include <cxxabi.h>

#include <cstdlib>
#include <mutex>
#include <string>
#include <vector>

namespace {

// Shared by all threads, because tests run the server in the same process as the game, and both have Tracked objects.
struct Slots {
  std::mutex mutex;
  std::vector<uint32_t> freeSlots;
  uint32_t usedCount = 1;  // Slot 0 is reserved for empty handles.
};

Slots& AllSlots() {
  // Never destroyed, because static Tracked objects may still need it when the program exits.
  static Slots* slots = new Slots;
  return *slots;
}

}  // namespace

uint32_t LifetimeToken::generations[MaxSlots];

// Allocates a slot for this object. When the object is destroyed, the slot's generation changes, so that every Ref to
// the object reads as null, even after another object has reused the slot.
Tracked::Tracked() {
  Slots& slots = AllSlots();
  std::lock_guard guard(slots.mutex);
  if (!slots.freeSlots.empty()) {
    slot = slots.freeSlots.back();
    slots.freeSlots.pop_back();
  } else {
    if (slots.usedCount == LifetimeToken::MaxSlots)
      throw Error("more than " + std::to_string(LifetimeToken::MaxSlots) + " Tracked objects exist at the same time");
    slot = slots.usedCount++;
  }
  std::atomic_ref currentGeneration(LifetimeToken::generations[slot]);
  // Generation 0 is reserved for empty tokens.
  if (currentGeneration.load(std::memory_order_relaxed) == 0) currentGeneration.store(1, std::memory_order_relaxed);
  generation = currentGeneration.load(std::memory_order_relaxed);
}

Tracked::~Tracked() {
  InvalidateRefs();
  Slots& slots = AllSlots();
  std::lock_guard guard(slots.mutex);
  slots.freeSlots.push_back(slot);
}

void Tracked::InvalidateRefs() {
  if (generation == 0) return;  // The references are already invalid.
  std::atomic_ref(LifetimeToken::generations[slot]).store(generation + 1, std::memory_order_relaxed);
  generation = 0;
}

void ThrowNullRef(const char* type) {
  char* name = abi::__cxa_demangle(type, nullptr, nullptr, nullptr);
  Error error(std::string(name ? name : type) + " is null or has been destroyed");
  std::free(name);
  throw error;
}
