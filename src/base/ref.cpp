#include "base/ref.h"

#include <cxxabi.h>

#include <cstdlib>
#include <vector>

namespace {

// Slot 0 belongs to nobody. A slot's generation grows when its owner goes, so that old handles miss the next one.
struct Lives {
  std::vector<uint32_t> generations = {0};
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
  }
  slot = lives.free.back();
  lives.free.pop_back();
  generation = lives.generations[slot];
}

Tracked::~Tracked() {
  Lives& lives = All();
  if (++lives.generations[slot] == 0) lives.generations[slot] = 1;
  lives.free.push_back(slot);
}

bool Life::IsOver() const { return generation == 0 || All().generations[slot] != generation; }

void ThrowNone(const char* type) {
  char* name = abi::__cxa_demangle(type, nullptr, nullptr, nullptr);
  Error error(std::string("used a ") + (name ? name : type) + " that is none or gone");
  std::free(name);
  throw error;
}
