#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <type_traits>
#include <unordered_map>
#include <utility>
#include <vector>

#include "base/error.h"

namespace Lib {

inline std::string KeyToString(std::string_view key) { return std::string(key); }
inline std::string KeyToString(int64_t key) { return std::to_string(key); }

// Thrown if a dictionary doesn't contain the requested key.
template <class K>
class DetailedKeyNotFoundException : public Error {
public:
  explicit DetailedKeyNotFoundException(const K& key)
      : Error("The key \"" + KeyToString(key) + "\" was not present in the dictionary."), Key(key) {}
  K Key;
};

// Maps each key of a dictionary to the position of its entry. Independent of the value type, so it is compiled only
// once per key type.
template <class K>
class KeyIndex {
public:
  using KeyView = std::conditional_t<std::is_same_v<K, std::string>, std::string_view, K>;
  static constexpr size_t None = SIZE_MAX;

  KeyIndex();
  KeyIndex(const KeyIndex& other);
  KeyIndex(KeyIndex&& other) noexcept;
  KeyIndex& operator=(const KeyIndex& other);
  KeyIndex& operator=(KeyIndex&& other) noexcept;
  ~KeyIndex();

  size_t Find(KeyView key) const;
  size_t Add(KeyView key, size_t position);  // Adds the key if it is new. Returns the key's position.
  size_t Remove(KeyView key);  // Returns the key's old position, or None. Decrements all higher positions.
  void Clear();
  void Reserve(size_t count);

private:
  struct Hash {
    using is_transparent = void;
    size_t operator()(KeyView key) const { return std::hash<KeyView>()(key); }
  };
  std::unordered_map<K, size_t, Hash, std::equal_to<>> indices;
};

// A map that keeps its entries in insertion order. Replacing a value doesn't change its position. Other code relies on
// this order: for example, it determines which bit each keyword gets, the order of progress tables, and which entry of
// a reward comes first.
template <class K, class V>
class DbDictionary {
public:
  using Entry = std::pair<K, V>;
  using KeyView = typename KeyIndex<K>::KeyView;

  const V& operator[](KeyView key) const { return At(key); }
  const V& At(KeyView key) const {
    if (const V* found = Find(key)) return *found;
    throw DetailedKeyNotFoundException<K>(K(key));
  }
  const V* Find(KeyView key) const {
    size_t position = keyIndex.Find(key);
    return position == keyIndex.None ? nullptr : &entries[position].second;
  }
  V* Find(KeyView key) { return const_cast<V*>(std::as_const(*this).Find(key)); }
  bool Contains(KeyView key) const { return keyIndex.Find(key) != keyIndex.None; }

  V& Set(KeyView key, V value) { return GetOrAdd(key) = std::move(value); }
  V& GetOrAdd(KeyView key) {  // Returns the key's value. Adds a default value if the key is new.
    size_t position = keyIndex.Add(key, entries.size());
    if (position == entries.size()) entries.emplace_back(K(key), V());
    return entries[position].second;
  }
  bool Remove(KeyView key) {
    size_t position = keyIndex.Remove(key);
    if (position == keyIndex.None) return false;
    entries.erase(entries.begin() + std::ptrdiff_t(position));
    return true;
  }
  void Clear() {
    entries.clear();
    keyIndex.Clear();
  }
  void Reserve(size_t count) {
    entries.reserve(count);
    keyIndex.Reserve(count);
  }

  size_t Size() const { return entries.size(); }
  bool Empty() const { return entries.empty(); }
  auto begin() const { return entries.begin(); }
  auto end() const { return entries.end(); }
  auto begin() { return entries.begin(); }
  auto end() { return entries.end(); }

private:
  std::vector<Entry> entries;
  KeyIndex<K> keyIndex;
};

}  // namespace Lib
