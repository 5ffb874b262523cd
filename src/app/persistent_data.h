#pragma once

#include <any>
#include <map>
#include <optional>
#include <string>
#include <string_view>

#include "base/error.h"

namespace App {

// Hands things by name from one scene to the next, such as the battle that was chosen. It ends with the game's run.
class PersistentData {
public:
  template <class T>
  void PushData(std::string_view name, T thing, bool overwrite = true) {
    if (overwrite || !things.contains(name)) things.insert_or_assign(std::string(name), std::move(thing));
  }

  bool Has(std::string_view name) const { return things.contains(name); }

  template <class T>
  T* GetData(std::string_view name) {  // None when nothing lies there.
    auto found = things.find(name);
    if (found == things.end()) return nullptr;
    if (T* thing = std::any_cast<T>(&found->second)) return thing;
    throw Error("\"" + std::string(name) + "\" is of another kind than its reader expects");
  }

  template <class T>
  std::optional<T> PopData(std::string_view name) {
    T* thing = GetData<T>(name);
    if (!thing) return std::nullopt;
    std::optional<T> taken = std::move(*thing);
    things.erase(things.find(name));
    return taken;
  }
  std::any TakeAny(std::string_view name) {  // Whatever lies there, or nothing.
    auto found = things.find(name);
    return found == things.end() ? std::any() : std::move(things.extract(found).mapped());
  }

private:
  std::map<std::string, std::any, std::less<>> things;
};

}  // namespace App
