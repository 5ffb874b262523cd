#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "base/dictionary.h"
#include "base/vector_extensions.h"
#include "engine/canvas/image.h"
#include "engine/canvas/rectangle.h"
#include "engine/core/random.h"

// Helpers for lists, strings, rectangles and images. See also base/text.h and framework/scene_objects.h.
namespace Quillon::Extensions {

// Returns T() if the list is empty.
template <class T>
T RandomFromList(const std::vector<T>& list) {
  return list.empty() ? T() : Engine::Random.Pick(list);
}

// Removes `count` random elements from the list and returns them. Returns fewer if the list is too short.
template <class T>
std::vector<T> PickRandom(std::vector<T>& list, int count) {
  std::vector<T> picked;
  for (; count > 0 && !list.empty(); count--) {
    auto element = list.begin() + Engine::Random.Int(int(list.size()));
    picked.push_back(std::move(*element));
    list.erase(element);
  }
  return picked;
}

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

std::string ToHexString(Color color);  // Returns a string such as "#FF7F00".
inline constexpr auto& WithAlpha = ::WithA;
int ExtractNumber(const std::string& text);  // Returns the first integer in `text`, or -1.
// Returns the integer part of the first number in `text`, or NaN.
float ExtractDecimalNumber(const std::string& text);

// Searches direct children only.
Ref<Engine::Object> FindChildByTag(const Ref<Engine::Object>& parent, std::string_view tag);

void CopyFrom(Engine::Rectangle& rectangle, const Engine::Rectangle& other);  // Copies anchors, position and size.
void CopySize(Engine::Rectangle& rectangle, const Engine::Rectangle& other);  // Copies size, scale, pivot and position.
// Copies everything except the material and the touch setting.
void CopyFrom(Engine::Image& image, const Engine::Image& other);
void SetPivot(Engine::Rectangle& rectangle, Vector2 pivot);  // Keeps the rectangle in place, unless it is scaled.
// Returns the anchored position that `to` needs for its pivot to coincide with that of `from`. If `centerX` is true,
// treats `from` as if it were anchored to the centre horizontally.
Vector2 SwitchToRectTransform(const Engine::Rectangle& from, const Engine::Rectangle& to, bool centerX = false);

}  // namespace Quillon::Extensions
