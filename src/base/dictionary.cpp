#include "base/dictionary.h"

namespace Lib {

template <class K>
KeyPlaces<K>::KeyPlaces() = default;
template <class K>
KeyPlaces<K>::KeyPlaces(const KeyPlaces&) = default;
template <class K>
KeyPlaces<K>::KeyPlaces(KeyPlaces&&) noexcept = default;
template <class K>
KeyPlaces<K>& KeyPlaces<K>::operator=(const KeyPlaces&) = default;
template <class K>
KeyPlaces<K>& KeyPlaces<K>::operator=(KeyPlaces&&) noexcept = default;
template <class K>
KeyPlaces<K>::~KeyPlaces() = default;

template <class K>
size_t KeyPlaces<K>::Find(Wanted key) const {
  auto found = places.find(key);
  return found == places.end() ? None : found->second;
}

template <class K>
size_t KeyPlaces<K>::Add(Wanted key, size_t place) {
  return places.try_emplace(K(key), place).first->second;
}

template <class K>
size_t KeyPlaces<K>::Remove(Wanted key) {
  auto found = places.find(key);
  if (found == places.end()) return None;
  size_t place = found->second;
  places.erase(found);
  for (auto& [other, at] : places) at -= at > place;
  return place;
}

template <class K>
void KeyPlaces<K>::Clear() {
  places.clear();
}

template <class K>
void KeyPlaces<K>::Reserve(size_t count) {
  places.reserve(count);
}

template class KeyPlaces<std::string>;
template class KeyPlaces<int>;
template class KeyPlaces<int64_t>;

}  // namespace Lib
