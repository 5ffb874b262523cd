#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "base/dictionary.h"
#include "base/vector_extensions.h"
#include "engine/canvas/image.h"
#include "engine/canvas/rectangle.h"
#include "engine/core/random.h"

// What scene components want to do with lists, texts and rectangles now and then. base/text.h and
// framework/scene_objects.h have more.
namespace Quillon::Extensions {

// Of an empty list it is a T of no value.
template <class T>
T RandomFromList(const std::vector<T>& list) {
  return list.empty() ? T() : Engine::Random.Pick(list);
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

std::string ToHexString(Color color);  // "#FF7F00"
inline constexpr auto& WithAlpha = ::WithA;
int ExtractNumber(const std::string& text);           // The first one in it, else -1.
float ExtractDecimalNumber(const std::string& text);  // The same without its decimals, however long; else no number.

Ref<Engine::Object> FindChildByTag(const Ref<Engine::Object>& parent, std::string_view tag);  // Right below it.

void CopyFrom(Engine::Rectangle& rect, const Engine::Rectangle& other);  // Anchors, place and size.
void CopySize(Engine::Rectangle& rect, const Engine::Rectangle& other);  // And scale, pivot and place.
void CopyFrom(Engine::Image& image, const Engine::Image& other);         // How it looks.
void SetPivot(Engine::Rectangle& rect, Vector2 pivot);                   // The rectangle stays where it is.
// Where `to` has to be anchored to lie where `from` is seen, or would be if it held on to the middle.
Vector2 SwitchToRectTransform(const Engine::Rectangle& from, const Engine::Rectangle& to, bool centerX = false);

}  // namespace Quillon::Extensions
