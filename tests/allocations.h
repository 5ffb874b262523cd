#pragma once

#include <atomic>
#include <cstdlib>
#include <new>

// Counts how often the program allocates memory, by replacing `new` for the whole program. Include this in only one of
// its source files.
static std::atomic<size_t> allocations = 0;

[[gnu::noinline]] void* operator new(size_t size) {
  ++allocations;
  if (void* memory = std::malloc(size)) return memory;
  throw std::bad_alloc();
}
[[gnu::noinline]] void operator delete(void* memory) noexcept { std::free(memory); }
[[gnu::noinline]] void operator delete(void* memory, size_t) noexcept { std::free(memory); }
