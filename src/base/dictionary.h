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

inline std::string KeyText(std::string_view key) { return std::string(key); }
inline std::string KeyText(int64_t key) { return std::to_string(key); }

// A look-up by a key that the table doesn't have.
template <class K>
class DetailedKeyNotFoundException : public Error {
public:
  explicit DetailedKeyNotFoundException(const K& key)
      : Error("The key \"" + KeyText(key) + "\" was not present in the dictionary."), Key(key) {}
  K Key;
};

// Where the entry of each key stands in a table. There is one for all tables with the same kind of keys, so that the
// compiler makes it only once.
template <class K>
class KeyPlaces {
public:
  using Wanted = std::conditional_t<std::is_same_v<K, std::string>, std::string_view, K>;
  static constexpr size_t None = SIZE_MAX;

  KeyPlaces();
  KeyPlaces(const KeyPlaces& other);
  KeyPlaces(KeyPlaces&& other) noexcept;
  KeyPlaces& operator=(const KeyPlaces& other);
  KeyPlaces& operator=(KeyPlaces&& other) noexcept;
  ~KeyPlaces();

  size_t Find(Wanted key) const;
  size_t Add(Wanted key, size_t place);  // The place that the key has had, or this one.
  size_t Remove(Wanted key);             // Those behind it move up.
  void Clear();
  void Reserve(size_t count);

private:
  struct Hash {
    using is_transparent = void;
    size_t operator()(Wanted key) const { return std::hash<Wanted>()(key); }
  };
  std::unordered_map<K, size_t, Hash, std::equal_to<>> places;
};

// A keyed table that remembers the order in which its keys came: keyword bits, progress tables and the first
// entry of a reward depend on it. A key written twice keeps its first place.
template <class K, class V>
class DbDictionary {
public:
  using Entry = std::pair<K, V>;
  using Wanted = typename KeyPlaces<K>::Wanted;

  const V& operator[](Wanted key) const { return At(key); }
  const V& At(Wanted key) const {
    if (const V* found = Find(key)) return *found;
    throw DetailedKeyNotFoundException<K>(K(key));
  }
  const V* Find(Wanted key) const {
    size_t place = places.Find(key);
    return place == places.None ? nullptr : &entries[place].second;
  }
  V* Find(Wanted key) { return const_cast<V*>(std::as_const(*this).Find(key)); }
  bool Contains(Wanted key) const { return places.Find(key) != places.None; }

  // Inserts or replaces.
  V& Set(Wanted key, V value) { return Make(key) = std::move(value); }
  V& Make(Wanted key) {  // The value of this key, a new one when there is none.
    size_t place = places.Add(key, entries.size());
    if (place == entries.size()) entries.emplace_back(K(key), V());
    return entries[place].second;
  }
  bool Remove(Wanted key) {
    size_t place = places.Remove(key);
    if (place == places.None) return false;
    entries.erase(entries.begin() + std::ptrdiff_t(place));
    return true;
  }
  void Clear() {
    entries.clear();
    places.Clear();
  }
  void Reserve(size_t count) {
    entries.reserve(count);
    places.Reserve(count);
  }

  size_t Size() const { return entries.size(); }
  bool Empty() const { return entries.empty(); }
  auto begin() const { return entries.begin(); }
  auto end() const { return entries.end(); }
  auto begin() { return entries.begin(); }
  auto end() { return entries.end(); }

private:
  std::vector<Entry> entries;
  KeyPlaces<K> places;
};

}  // namespace Lib
