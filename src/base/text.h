#pragma once

#include <algorithm>
#include <compare>
#include <initializer_list>
#include <random>
#include <set>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "base/error.h"

// Small helpers on texts, paths and lists.
namespace Extensions {

std::string ToLower(std::string_view text);  // As far as it is English.
bool EqualsIgnoreCase(std::string_view a, std::string_view b);
std::strong_ordering CompareAlphabetically(std::string_view a, std::string_view b);  // "Ärztin" stands before "Barbar".
bool Contains(std::string_view source, std::string_view sought, bool anyCase = false);
std::string Combine(std::initializer_list<std::string_view> parts);  // With one "/" between two parts.
std::string GetFilename(std::string_view path, char separator = '/');
std::string RemoveExtension(std::string_view path);
std::string RemoveDigits(std::string_view text);
std::vector<std::string> SplitCsvLine(std::string_view line, char separator = ',');  // Fields may stand in quotes.
std::string Nicify(std::string_view identifier);  // "maxHealth_value" is "Max Health Value".
int GetIndexInBracket(std::string_view name);     // The 12 of "slot[12]"; an Error when there is none.

template <class T>
std::string JoinToString(const std::vector<T>& items, std::string_view delimiter = " ") {
  std::string joined;
  for (size_t i = 0; i < items.size(); i++) {
    if (i > 0) joined += delimiter;
    if constexpr (std::is_arithmetic_v<T>) joined += std::to_string(items[i]);
    else joined += items[i];
  }
  return joined;
}

template <class T>
void Shuffle(std::vector<T>& items) {
  std::shuffle(items.begin(), items.end(), std::mt19937(std::random_device()()));
}

template <class T>
std::vector<T> RemoveDuplicates(const std::vector<T>& items) {
  std::vector<T> once;
  for (const T& item : items) {
    if (std::find(once.begin(), once.end(), item) == once.end()) once.push_back(item);
  }
  return once;
}

// The same with gaps where the others were: "a b a" becomes "a b" and an item of no value.
template <class T>
void RemoveDuplicity(std::vector<T>& items) {
  for (auto item = items.begin(); item != items.end(); ++item) {
    if (std::find(items.begin(), item, *item) != item) *item = T();
  }
}

// What occurs in two of the lists or more.
template <class T>
std::vector<T> SharedValues(const std::vector<std::vector<T>>& lists) {
  std::set<T> seen;
  std::set<T> shared;
  for (const std::vector<T>& list : lists) {
    for (const T& item : std::set<T>(list.begin(), list.end())) {
      if (!seen.insert(item).second) shared.insert(item);
    }
  }
  return {shared.begin(), shared.end()};
}

}  // namespace Extensions
