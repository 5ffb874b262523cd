#pragma once

#include <algorithm>
#include <atomic>
#include <cstdlib>
#include <new>

// Counts how often the program allocates memory, by replacing `new` and `delete` for the whole program. Include this in
// only one of its source files. All variants have to be replaced. Otherwise, the address sanitiser provides the others,
// and complains if they release memory that was allocated here.
static std::atomic<size_t> allocations = 0;

static void* Allocate(size_t size, std::align_val_t alignment = std::align_val_t(__STDCPP_DEFAULT_NEW_ALIGNMENT__)) {
  ++allocations;
  size_t unit = size_t(alignment);  // aligned_alloc requires a multiple of the alignment.
  return std::aligned_alloc(unit, (std::max(size, size_t(1)) + unit - 1) / unit * unit);
}
static void* AllocateOrThrow(auto... arguments) {
  if (void* memory = Allocate(arguments...)) return memory;
  throw std::bad_alloc();
}

#define REPLACE(NEW, DELETE)                                                                                        \
  [[gnu::noinline]] void* NEW(size_t size) { return AllocateOrThrow(size); }                                        \
  [[gnu::noinline]] void* NEW(size_t size, std::align_val_t alignment) { return AllocateOrThrow(size, alignment); } \
  [[gnu::noinline]] void* NEW(size_t size, const std::nothrow_t&) noexcept { return Allocate(size); }               \
  [[gnu::noinline]] void* NEW(size_t size, std::align_val_t alignment, const std::nothrow_t&) noexcept {            \
    return Allocate(size, alignment);                                                                               \
  }                                                                                                                 \
  [[gnu::noinline]] void DELETE(void* memory) noexcept { std::free(memory); }                                       \
  [[gnu::noinline]] void DELETE(void* memory, size_t) noexcept { std::free(memory); }                               \
  [[gnu::noinline]] void DELETE(void* memory, std::align_val_t) noexcept { std::free(memory); }                     \
  [[gnu::noinline]] void DELETE(void* memory, size_t, std::align_val_t) noexcept { std::free(memory); }             \
  [[gnu::noinline]] void DELETE(void* memory, const std::nothrow_t&) noexcept { std::free(memory); }                \
  [[gnu::noinline]] void DELETE(void* memory, std::align_val_t, const std::nothrow_t&) noexcept { std::free(memory); }
REPLACE(operator new, operator delete)
REPLACE(operator new[], operator delete[])
#undef REPLACE
