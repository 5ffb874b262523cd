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

// Helpers for strings, paths and lists.
namespace Extensions {

std::string ToLower(std::string_view text);  // Converts only the letters A to Z.
bool EqualsIgnoreCase(std::string_view a, std::string_view b);
// Case and accents only matter if the strings are otherwise equal: "Ärztin" comes before "Barbar".
std::strong_ordering CompareAlphabetically(std::string_view a, std::string_view b);
bool Contains(std::string_view source, std::string_view sought, bool ignoreCase = false);
// Joins paths with exactly one "/" between the parts.
std::string Combine(std::initializer_list<std::string_view> parts);
std::string GetFilename(std::string_view path, char separator = '/');
std::string RemoveExtension(std::string_view path);
std::string RemoveDigits(std::string_view text);
std::vector<std::string> SplitCsvLine(std::string_view line, char separator = ',');  // Fields can be quoted.
std::string Nicify(std::string_view identifier);  // "maxHealth_value" becomes "Max Health Value".
int GetIndexInBracket(std::string_view name);  // Returns 12 for "slot[12]". Throws if there is no number in brackets.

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
  std::vector<T> unique;
  for (const T& item : items) {
    if (std::find(unique.begin(), unique.end(), item) == unique.end()) unique.push_back(item);
  }
  return unique;
}

// Replaces duplicates with empty values instead of removing them: "a", "b", "a" becomes "a", "b", "".
template <class T>
void RemoveDuplicity(std::vector<T>& items) {
  for (auto item = items.begin(); item != items.end(); ++item) {
    if (std::find(items.begin(), item, *item) != item) *item = T();
  }
}

// Returns the values that occur in at least two of the lists.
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
