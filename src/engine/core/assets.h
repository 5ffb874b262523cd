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

// The catalogue of all files of the game. A file is identified by its path below one common resource root, without
// extension. Only files in this catalogue can be opened, because some of the names come from servers and other players.
class Assets {
public:
  // Adds all files in the folder and its subfolders. Their paths are relative to this folder. They replace earlier
  // files with the same path.
  void AddFolder(const std::filesystem::path& folder);
  void AddText(std::string_view path, std::string text);  // Adds a file that exists only in memory: "Prefabs/X.json".

  // Defines how to load assets of class T. `load` returns null if there is no such asset at this path.
  template <class T>
  void AddLoader(std::function<std::unique_ptr<T>(const std::string& path)> load) {
    loaders[typeid(T)] = [load = std::move(load)](const std::string& path) -> std::unique_ptr<Asset> {
      return load(path);
    };
  }

  // Like AddLoader, for assets that are records in JSON files. Such a file names its kind: {"kind": "FontSettings",
  // "List": [...]}.
  template <class T>
  void AddRecordLoader(std::string_view kind) {
    AddLoader<T>([this, kind = std::string(kind)](const std::string& path) -> std::unique_ptr<T> {
      Json text = ReadRecordFile(path, kind);
      if (text.IsNull()) return nullptr;
      auto asset = std::make_unique<T>();
      ReadRecord(*asset, text, {.ShouldRejectUnknown = true});
      return asset;
    });
  }

  // Defines a replacement for assets of class T that can't be loaded. The error is still reported.
  template <class T>
  void AddPlaceholder(std::function<std::unique_ptr<T>(const std::string& path)> make) {
    placeholderFactories[typeid(T)] = [make = std::move(make)](const std::string& path) -> std::unique_ptr<Asset> {
      return make(path);
    };
  }
  Asset* Placeholder(std::string_view path, std::type_index kind);  // Null if this kind of asset has no placeholder.

  // Returns the same asset whenever it is called with the same path, and null if there is no such asset of this class.
  // Throws if the file is invalid.
  template <class T>
  Ref<T> Load(std::string_view path) {
    return static_cast<T*>(Load(path, typeid(T)));
  }
  Asset* Load(std::string_view path, std::type_index kind);

  bool Has(std::string_view path, std::string_view extension) const;  // Has("Sprites/Coin", ".png")
  // Returns the whole file. Throws if it is missing.
  std::string Read(std::string_view path, std::string_view extension) const;
  // Returns the file's path on the disk, or an empty path if it isn't there.
  std::filesystem::path File(std::string_view path, std::string_view extension) const;
  // Returns all paths below the folder, sorted.
  std::vector<std::string> List(std::string_view folder, std::string_view extension) const;

private:
  // Returns null if the file is of another kind or doesn't exist.
  Json ReadRecordFile(const std::string& path, std::string_view kind) const;

  struct Entry {
    std::filesystem::path file;
    std::shared_ptr<const std::string> text;  // The content of a file that exists only in memory.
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
  struct Equal {
    using is_transparent = void;
    bool operator()(const auto& a, const auto& b) const { return a.kind == b.kind && a.path == b.path; }
  };
  std::unordered_map<std::string, Entry> entries;  // The keys include the extension.
  std::unordered_map<std::type_index, std::function<std::unique_ptr<Asset>(const std::string&)>> loaders;
  std::unordered_map<std::type_index, std::function<std::unique_ptr<Asset>(const std::string&)>> placeholderFactories;
  std::unordered_map<Key, std::unique_ptr<Asset>, Hash, Equal> loadedAssets;
  std::unordered_map<Key, std::unique_ptr<Asset>, Hash, Equal> placeholders;
};

}  // namespace Engine
