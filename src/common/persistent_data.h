#pragma once

#include <any>
#include <map>
#include <optional>
#include <string>
#include <string_view>

#include "base/error.h"

namespace App {

// Passes named values from one scene to the next, such as the chosen battle. They are only kept in memory.
class PersistentData {
public:
  template <class T>
  void PushData(std::string_view name, T value, bool overwrite = true) {
    if (overwrite || !entries.contains(name)) entries.insert_or_assign(std::string(name), std::move(value));
  }

  bool Has(std::string_view name) const { return entries.contains(name); }

  template <class T>
  T* GetData(std::string_view name) {  // Returns null if there is no value with this name.
    auto found = entries.find(name);
    if (found == entries.end()) return nullptr;
    if (T* value = std::any_cast<T>(&found->second)) return value;
    throw Error("\"" + std::string(name) + "\" has another type than the caller expects");
  }

  template <class T>
  std::optional<T> PopData(std::string_view name) {
    T* value = GetData<T>(name);
    if (!value) return std::nullopt;
    std::optional<T> result = std::move(*value);
    entries.erase(entries.find(name));
    return result;
  }
  std::any PopAny(std::string_view name) {  // Returns an empty std::any if there is no value.
    auto found = entries.find(name);
    return found == entries.end() ? std::any() : std::move(entries.extract(found).mapped());
  }

private:
  std::map<std::string, std::any, std::less<>> entries;
};

}  // namespace App
