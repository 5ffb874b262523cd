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

// A look-up by a key that the table doesn't have.
template <class K>
class DetailedKeyNotFoundException : public Error {
public:
  explicit DetailedKeyNotFoundException(const K& key)
      : Error("The key \"" + KeyToString(key) + "\" was not present in the dictionary."), Key(key) {}
  K Key;
};

// Where the entry of each key stands in a table. There is one for all tables with the same kind of keys, so that the
// compiler makes it only once.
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
  size_t Add(KeyView key, size_t place);  // The place that the key has had, or this one.
  size_t Remove(KeyView key);             // Those behind it move up.
  void Clear();
  void Reserve(size_t count);

private:
  struct Hash {
    using is_transparent = void;
    size_t operator()(KeyView key) const { return std::hash<KeyView>()(key); }
  };
  std::unordered_map<K, size_t, Hash, std::equal_to<>> indices;
};

// A keyed table that remembers the order in which its keys came: keyword bits, progress tables and the first
// entry of a reward depend on it. A key written twice keeps its first place.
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
    size_t place = index.Find(key);
    return place == index.None ? nullptr : &entries[place].second;
  }
  V* Find(KeyView key) { return const_cast<V*>(std::as_const(*this).Find(key)); }
  bool Contains(KeyView key) const { return index.Find(key) != index.None; }

  // Inserts or replaces.
  V& Set(KeyView key, V value) { return GetOrAdd(key) = std::move(value); }
  V& GetOrAdd(KeyView key) {  // The value of this key, a new one when there is none.
    size_t place = index.Add(key, entries.size());
    if (place == entries.size()) entries.emplace_back(K(key), V());
    return entries[place].second;
  }
  bool Remove(KeyView key) {
    size_t place = index.Remove(key);
    if (place == index.None) return false;
    entries.erase(entries.begin() + std::ptrdiff_t(place));
    return true;
  }
  void Clear() {
    entries.clear();
    index.Clear();
  }
  void Reserve(size_t count) {
    entries.reserve(count);
    index.Reserve(count);
  }

  size_t Size() const { return entries.size(); }
  bool Empty() const { return entries.empty(); }
  auto begin() const { return entries.begin(); }
  auto end() const { return entries.end(); }
  auto begin() { return entries.begin(); }
  auto end() { return entries.end(); }

private:
  std::vector<Entry> entries;
  KeyIndex<K> index;
};

}  // namespace Lib
