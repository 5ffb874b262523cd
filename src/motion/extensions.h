#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "base/color.h"
#include "base/dictionary.h"
#include "engine/canvas/rectangle.h"
#include "engine/core/random.h"

// What scene components want to do with lists, texts and rectangles now and then. base/text.h and
// framework/scene_objects.h have more.
namespace Quillon::Extensions {

// Of an empty list it is a T of no value.
template <class T>
T RandomFromList(const std::vector<T>& list) {
  return list.empty() ? T() : list[size_t(Engine::Random.Int(int(list.size())))];
}

// Takes so many out of the list, or all that there are.
template <class T>
std::vector<T> PickRandom(std::vector<T>& list, int count) {
  std::vector<T> picked;
  for (; count > 0 && !list.empty(); count--) {
    auto at = list.begin() + Engine::Random.Int(int(list.size()));
    picked.push_back(std::move(*at));
    list.erase(at);
  }
  return picked;
}

// The same, and leaves them there.
template <class T>
std::vector<T> RandomFromList(std::vector<T> list, int count) {
  return PickRandom(list, count);
}

template <class K, class V>
void Merge(Lib::DbDictionary<K, V>& target, const Lib::DbDictionary<K, V>& source, bool sameKeyOverride) {
  for (const auto& [key, value] : source) {
    if (sameKeyOverride || !target.Contains(key)) target.Set(key, value);
  }
}

std::string ToHexString(Color color);        // "#FF7F00"
int ExtractNumber(const std::string& text);  // The first one in it, else -1.

void SetPivot(Engine::Rectangle& rect, Vector2 pivot);  // The rectangle stays where it is.
// Where `to` has to be anchored to lie where `from` is seen.
Vector2 SwitchToRectTransform(const Engine::Rectangle& from, const Engine::Rectangle& to);

}  // namespace Quillon::Extensions
