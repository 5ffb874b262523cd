#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <typeindex>
#include <unordered_map>
#include <vector>

#include "base/fields.h"
#include "engine/core/asset.h"

namespace Engine {

// All files of the game, by their path without extension under one resource root. Only exact entries of this
// catalogue are ever opened: names from servers and other players come here.
class Assets {
public:
  void AddFolder(const std::filesystem::path& folder);    // Its content appears at the root; the latest wins.
  void AddText(std::string_view path, std::string text);  // A file that exists in the program only: "Prefabs/X.json".

  // A kind of asset: how one is made from the file with this path. Null means there is none of this kind.
  template <class T>
  void AddLoader(std::function<std::unique_ptr<T>(const std::string& path)> load) {
    loaders[typeid(T)] = [load = std::move(load)](const std::string& path) -> std::unique_ptr<Asset> {
      return load(path);
    };
  }

  // Assets that are records in JSON files, which say their kind: {"kind": "Palette", "Ink": "#2b2140"}.
  template <class T>
  void AddRecordLoader(std::string_view kind) {
    AddLoader<T>([this, kind = std::string(kind)](const std::string& path) -> std::unique_ptr<T> {
      Json text = ReadRecordFile(path, kind);
      if (text.IsNull()) return nullptr;
      auto made = std::make_unique<T>();
      ReadRecord(*made, text, {.ShouldRejectUnknown = true});
      return made;
    });
  }

  // What is shown where a file asks for one that isn't there. The mistake is reported all the same.
  template <class T>
  void AddPlaceholder(std::function<std::unique_ptr<T>(const std::string& path)> make) {
    placeholderFactories[typeid(T)] = [make = std::move(make)](const std::string& path) -> std::unique_ptr<Asset> {
      return make(path);
    };
  }
  Asset* Placeholder(std::string_view path, std::type_index kind);  // Null for kinds without.

  // The same path gives the same asset. None when there is no such asset of this kind; a broken file is an error.
  template <class T>
  Ref<T> Load(std::string_view path) {
    return static_cast<T*>(Load(path, typeid(T)));
  }
  Asset* Load(std::string_view path, std::type_index kind);

  bool Has(std::string_view path, std::string_view extension) const;          // Has("Sprites/Coin", ".png")
  std::string Read(std::string_view path, std::string_view extension) const;  // The whole file; an error if missing.
  std::filesystem::path File(std::string_view path, std::string_view extension) const;       // Empty for none.
  std::vector<std::string> List(std::string_view folder, std::string_view extension) const;  // Paths below it, sorted.

private:
  Json ReadRecordFile(const std::string& path, std::string_view kind) const;  // Null when it isn't one of this kind.

  struct Entry {
    std::filesystem::path file;
    std::shared_ptr<const std::string> text;  // Of files that exist in the program only.
  };
  struct Key {
    std::type_index kind;
    std::string path;
  };
  struct KeyView {
    std::type_index kind;
    std::string_view path;
  };
  struct Hash {
    using is_transparent = void;
    size_t operator()(const KeyView& key) const {
      return key.kind.hash_code() * 31 + std::hash<std::string_view>()(key.path);
    }
    size_t operator()(const Key& key) const { return (*this)(KeyView{key.kind, key.path}); }
  };
  struct Same {
    using is_transparent = void;
    bool operator()(const auto& a, const auto& b) const { return a.kind == b.kind && a.path == b.path; }
  };
  std::unordered_map<std::string, Entry> entries;  // With their extension.
  std::unordered_map<std::type_index, std::function<std::unique_ptr<Asset>(const std::string&)>> loaders;
  std::unordered_map<std::type_index, std::function<std::unique_ptr<Asset>(const std::string&)>> placeholderFactories;
  std::unordered_map<Key, std::unique_ptr<Asset>, Hash, Same> loaded;
  std::unordered_map<Key, std::unique_ptr<Asset>, Hash, Same> placeholders;
};

}  // namespace Engine
