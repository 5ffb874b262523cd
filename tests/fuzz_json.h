/*
 * Gives libFuzzer inputs that mostly remain well-formed JSON, so that they get past the parser.
 * The entry point parses the input, `Mutate` rebuilds the tree with one change, and the result is
 * written back into the fuzzer's buffer.
 */
#pragma once

// A custom mutator for fuzzers whose input is JSON. Most mutations produce valid JSON with an unexpected value
// somewhere. Include this in only one source file.

#include <algorithm>
#include <random>

#include "base/json.h"

extern "C" size_t LLVMFuzzerMutate(uint8_t* data, size_t size, size_t maxSize);

// Replaces or removes one random value of the tree.
inline Json Mutate(JsonView from, std::mt19937& random, size_t depth = 0) {
  // Each entry is JSON text. Among them are 2147483648, one more than a signed 32-bit integer can
  // hold, and the largest signed 64-bit integer.
  static const char* const unexpected[] = {"null",   "true",
                                           "-1",     "0",
                                           "1",      "2147483648",
                                           "1e300",  "-1e-300",
                                           "0.5",    "9223372036854775807",
                                           "\"\"",   "\"u1\"",
                                           "\"7\"",  "\"Spell\"",
                                           "[]",     "{}",
                                           "[null]", "{\"u1\":null}",
                                           "[[]]"};
  // Must come before the modulo below, which would divide by zero for an empty value. A root with
  // content is never replaced as a whole; deeper values are in one of four cases.
  if (from.Size() == 0 || (depth > 0 && random() % 4 == 0))
    return Json::Parse(unexpected[random() % std::size(unexpected)]);
  size_t target = random() % from.Size();
  Json changed = from.IsList() ? Json::List() : Json::Object();
  size_t index = 0;
  // Only the target is descended into, and its siblings are copied. In one of eight cases the
  // target is left out instead.
  for (auto [name, value] : from) {
    bool isTarget = index++ == target;
    if (isTarget && random() % 8 == 0) continue;
    Json item = isTarget ? Mutate(value, random, depth + 1) : Json(value);
    if (from.IsList()) changed.Add(item);
    else changed.Set(name, item);
  }
  return changed;
}

extern "C" size_t LLVMFuzzerCustomMutator(uint8_t* data, size_t size, size_t maxSize, unsigned seed) {
  std::mt19937 random(seed);
  // One in eight mutations works on raw bytes, so broken JSON gets tested as well.
  if (random() % 8 == 0) return LLVMFuzzerMutate(data, size, maxSize);
  try {
    std::string text = Mutate(Json::Parse({reinterpret_cast<char*>(data), size}), random).Write();
    // The buffer holds only `maxSize` bytes. Nothing has been written yet, so the old size returns
    // the input unchanged.
    if (text.size() > maxSize) return size;
    std::ranges::copy(text, data);
    return text.size();
  } catch (const Error&) {
    return LLVMFuzzerMutate(data, size, maxSize);
  }
}
