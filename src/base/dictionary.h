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

// A keyed table that remembers the order in which its keys came: keyword bits, progress tables and the first
// entry of a reward depend on it. A key written twice keeps its first place.
template <class K, class V>
class DbDictionary {
public:
  using Entry = std::pair<K, V>;
  using Wanted = std::conditional_t<std::is_same_v<K, std::string>, std::string_view, K>;

  const V& operator[](Wanted key) const { return At(key); }
  const V& At(Wanted key) const {
    if (const V* found = Find(key)) return *found;
    throw DetailedKeyNotFoundException<K>(K(key));
  }
  const V* Find(Wanted key) const {
    auto found = places.find(key);
    return found == places.end() ? nullptr : &entries[found->second].second;
  }
  V* Find(Wanted key) { return const_cast<V*>(std::as_const(*this).Find(key)); }
  bool Contains(Wanted key) const { return places.find(key) != places.end(); }

  // Inserts or replaces.
  V& Set(Wanted key, V value) { return Make(key) = std::move(value); }
  V& Make(Wanted key) {  // The value of this key, a new one when there is none.
    auto [found, isNew] = places.try_emplace(K(key), entries.size());
    if (isNew) entries.emplace_back(K(key), V());
    return entries[found->second].second;
  }
  bool Remove(Wanted key) {
    auto found = places.find(key);
    if (found == places.end()) return false;
    size_t place = found->second;
    places.erase(found);
    entries.erase(entries.begin() + static_cast<std::ptrdiff_t>(place));
    for (auto& [other, at] : places) at -= at > place;
    return true;
  }
  void Clear() { entries.clear(); places.clear(); }
  void Reserve(size_t count) { entries.reserve(count); places.reserve(count); }

  size_t Size() const { return entries.size(); }
  bool Empty() const { return entries.empty(); }
  auto begin() const { return entries.begin(); }
  auto end() const { return entries.end(); }
  auto begin() { return entries.begin(); }
  auto end() { return entries.end(); }

private:
  struct Hash {
    using is_transparent = void;
    size_t operator()(Wanted key) const { return std::hash<Wanted>()(key); }
  };
  std::vector<Entry> entries;
  std::unordered_map<K, size_t, Hash, std::equal_to<>> places;
};

}  // namespace Lib
