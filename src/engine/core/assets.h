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

// The catalogue of all game files. A file is identified by its path relative to a common resource root, without
// extension. Only files in the catalogue can be opened, because some of the paths come from servers and other players.
class Assets {
public:
  // Adds all files in the folder and its subfolders. Their paths are relative to this folder. If a path already exists,
  // its file is replaced.
  void AddFolder(const std::filesystem::path& folder);
  void AddText(std::string_view path, std::string text);  // Adds an in-memory file, such as "Prefabs/X.json".

  // Registers a loader for assets of class T. `load` returns null if there is no such asset at this path.
  template <class T>
  void AddLoader(std::function<std::unique_ptr<T>(const std::string& path)> load) {
    loaders[typeid(T)] = [load = std::move(load)](const std::string& path) -> std::unique_ptr<Asset> {
      return load(path);
    };
  }

  // Like AddLoader, but for records in JSON files that specify their kind: {"kind": "FontSettings", "List": [...]}.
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

  // Registers a placeholder for assets of class T that can't be loaded. The error is still reported.
  template <class T>
  void AddPlaceholder(std::function<std::unique_ptr<T>(const std::string& path)> make) {
    placeholderFactories[typeid(T)] = [make = std::move(make)](const std::string& path) -> std::unique_ptr<Asset> {
      return make(path);
    };
  }
  Asset* Placeholder(std::string_view path, std::type_index kind);  // Null if this kind of asset has no placeholder.

  // Loads an asset, or returns it if it has already been loaded. Returns null if there is no asset of this class at
  // this path. Throws if the file is invalid.
  template <class T>
  Ref<T> Load(std::string_view path) {
    return static_cast<T*>(Load(path, typeid(T)));
  }
  Asset* Load(std::string_view path, std::type_index kind);

  bool Has(std::string_view path, std::string_view extension) const;  // Has("Sprites/Coin", ".png")
  // Returns the file's content. Throws if the file is missing or can't be read.
  std::string Read(std::string_view path, std::string_view extension) const;
  // Returns the file's path on disk, or an empty path if it doesn't exist or exists only in memory.
  std::filesystem::path File(std::string_view path, std::string_view extension) const;
  // Returns all paths below the folder, sorted.
  std::vector<std::string> List(std::string_view folder, std::string_view extension) const;

private:
  // Returns null if the file is of another kind or doesn't exist.
  Json ReadRecordFile(const std::string& path, std::string_view kind) const;

  struct Entry {
    std::filesystem::path file;
    std::shared_ptr<const std::string> text;  // The content of an in-memory file.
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
