/*
 * Implements the hash index that tells DbDictionary where in its vector a key's entry sits. The
 * members are defined here rather than in the header, so another key type needs its own
 * instantiation at the end.
 */
#include "base/dictionary.h"

namespace Lib {

template <class K>
KeyIndex<K>::KeyIndex() = default;
template <class K>
KeyIndex<K>::KeyIndex(const KeyIndex&) = default;
template <class K>
KeyIndex<K>::KeyIndex(KeyIndex&&) noexcept = default;
template <class K>
KeyIndex<K>& KeyIndex<K>::operator=(const KeyIndex&) = default;
template <class K>
KeyIndex<K>& KeyIndex<K>::operator=(KeyIndex&&) noexcept = default;
template <class K>
KeyIndex<K>::~KeyIndex() = default;

template <class K>
size_t KeyIndex<K>::Find(KeyView key) const {
  auto found = indices.find(key);
  return found == indices.end() ? None : found->second;
}

template <class K>
size_t KeyIndex<K>::Add(KeyView key, size_t position) {
  // try_emplace leaves a known key alone and yields its old position, which is how GetOrAdd tells
  // old keys from new ones.
  return indices.try_emplace(K(key), position).first->second;
}

template <class K>
size_t KeyIndex<K>::Remove(KeyView key) {
  auto found = indices.find(key);
  if (found == indices.end()) return None;
  size_t position = found->second;
  indices.erase(found);
  // Removing the entry from the dictionary shifts all later entries down by one, so update their positions.
  for (auto& [otherKey, otherPosition] : indices) {
    // Removing position 1 from 0, 1, 2, 3 turns 2 and 3 into 1 and 2.
    if (otherPosition > position) otherPosition--;
  }
  return position;
}

template <class K>
void KeyIndex<K>::Clear() {
  indices.clear();
}

template <class K>
void KeyIndex<K>::Reserve(size_t count) {
  indices.reserve(count);
}

template class KeyIndex<std::string>;
template class KeyIndex<int>;
template class KeyIndex<int64_t>;

}  // namespace Lib
