#include "base/ref.h"

#include <cxxabi.h>

#include <cstdlib>
#include <vector>

namespace {

struct Lives {
  std::vector<uint32_t> generations = {0};  // Slot 0 belongs to nobody.
  std::vector<uint32_t> free;
};

Lives& All() {
  static Lives* lives = new Lives;  // Outlives every static object that is tracked.
  return *lives;
}

}  // namespace

Tracked::Tracked() {
  Lives& lives = All();
  if (lives.free.empty()) {
    lives.free.push_back(static_cast<uint32_t>(lives.generations.size()));
    lives.generations.push_back(1);
    Life::generations = lives.generations.data();
  }
  slot = lives.free.back();
  lives.free.pop_back();
  generation = lives.generations[slot];
}

Tracked::~Tracked() {
  EndLife();
  All().free.push_back(slot);
}

void Tracked::EndLife() {
  if (generation == 0) return;
  generation = 0;
  if (++Life::generations[slot] == 0) Life::generations[slot] = 1;
}

void ThrowNone(const char* type) {
  char* name = abi::__cxa_demangle(type, nullptr, nullptr, nullptr);
  Error error(std::string("used a ") + (name ? name : type) + " that is none or gone");
  std::free(name);
  throw error;
}
