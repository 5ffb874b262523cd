#pragma once

#include <algorithm>
#include <array>
#include <bit>
#include <cstddef>
#include <cstdint>

namespace Lib::ECS {

constexpr int EntityCapacity = 200;

// A set of entities. Iterates in ascending order of their IDs. The sets that EntityManager::Select returns change with
// the entities, so iterate over a copy if the loop creates, changes or deletes entities.
class EntitySet {
public:
  void Add(int entity) { words[WordIndex(entity)] |= Bit(entity); }
  void Remove(int entity) { words[WordIndex(entity)] &= ~Bit(entity); }
  void Clear() { words = {}; }
  bool Has(int entity) const { return (words[WordIndex(entity)] & Bit(entity)) != 0; }
  bool Empty() const { return (words[0] | words[1] | words[2] | words[3]) == 0; }
  int Count() const {
    int count = 0;
    for (uint64_t word : words) count += std::popcount(word);
    return count;
  }

  class Iterator {
  public:
    explicit Iterator(const uint64_t* words) : words(words), remainingBits(words[0]) { SkipEmptyWords(); }
    int operator*() const { return word * 64 + std::countr_zero(remainingBits); }
    Iterator& operator++() {
      remainingBits &= remainingBits - 1;
      SkipEmptyWords();
      return *this;
    }
    bool operator!=(std::nullptr_t) const { return remainingBits != 0; }

  private:
    void SkipEmptyWords() {
      while (remainingBits == 0 && word < WordCount - 1) remainingBits = words[++word];
    }
    const uint64_t* words;
    uint64_t remainingBits;
    int word = 0;
  };
  Iterator begin() const { return Iterator(words.data()); }
  std::nullptr_t end() const { return nullptr; }

private:
  static constexpr int WordCount = (EntityCapacity + 63) / 64;
  static_assert(WordCount == 4);
  static size_t WordIndex(int entity) { return size_t(entity) / 64; }
  static uint64_t Bit(int entity) { return uint64_t{1} << (entity & 63); }
  std::array<uint64_t, WordCount> words{};
};

// An ordered list of entities. Doesn't allocate memory, so it is cheap to return by value.
class EntityList {
public:
  EntityList() {}  // Leaves the array uninitialised, because only elements below `count` are ever read or copied.
  EntityList(const EntityList& other) { *this = other; }
  EntityList& operator=(const EntityList& other) {
    if (this != &other) std::copy(other.begin(), other.end(), entities);
    count = other.count;
    return *this;
  }
  void Add(int entity) { entities[size_t(count++)] = int16_t(entity); }
  int Size() const { return count; }
  bool Empty() const { return count == 0; }
  int operator[](int index) const { return entities[size_t(index)]; }
  void Set(int index, int entity) { entities[size_t(index)] = int16_t(entity); }
  void Clear() { count = 0; }
  void Remove(int entity) {  // Removes the first occurrence only.
    int16_t* end = entities + count;
    int16_t* found = std::find(entities, end, entity);
    if (found == end) return;
    std::copy(found + 1, end, found);
    count--;
  }
  void Keep(int first, int number) {  // Keeps only `number` entities, starting at the index `first`.
    std::copy(entities + first, entities + first + number, entities);
    count = number;
  }
  const int16_t* begin() const { return entities; }
  const int16_t* end() const { return entities + count; }

private:
  int count = 0;
  int16_t entities[EntityCapacity];
};

}  // namespace Lib::ECS
