#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <typeindex>
#include <utility>
#include <vector>

#include "res/decode_asset.h"

struct zip;

namespace Lib::Res::Ab {

// An open asset bundle: a ZIP archive with assets, usually downloaded by AssetBundleManager. The assets are unpacked
// into memory, never to disk.
class AssetBundle {
public:
  static constexpr size_t MaxAssetSize = 128 << 20;  // In bytes. Protects against ZIP bombs.
  using LoadedAssets = std::map<std::pair<std::string, std::type_index>, std::shared_ptr<void>>;  // By path and type.

  AssetBundle(std::string archive, std::string name);  // Throws an Error if `archive` isn't a valid ZIP archive.
  AssetBundle(const AssetBundle&) = delete;

  const std::string Name;
  // Caches the assets that Load has returned. Several instances of the same bundle can share this cache, in which case
  // they return the same objects.
  std::shared_ptr<LoadedAssets> Loaded = std::make_shared<LoadedAssets>();
  const std::vector<std::string>& AssetNames() const { return assetNames; }  // Paths such as "Sprites/Hero.png".

  // Normalises a path for searching: "Sprites/Hero.big.png" becomes "sprites/hero".
  static std::string SearchName(std::string_view path);

  // An asset is identified by its path without the extension, or by just the last components of that path, ignoring
  // case: "sprites/hero" and "Hero" both find "Sprites/Hero.png".
  bool Contains(std::string_view assetName) const { return !FindPath(assetName).empty(); }

  // Loads an asset, or returns the same object again if it has already been loaded as a T. Returns null if there is no
  // such asset, or if the bundle was unloaded before the asset was first loaded. Throws an Error if the file can't be
  // decoded as a T.
  template <class T>
  std::shared_ptr<T> Load(std::string_view assetName) {
    std::string path = FindPath(assetName);
    std::shared_ptr<void>& asset = (*Loaded)[{path, typeid(T)}];
    if (!asset && archive && !path.empty()) asset = DecodeAsset<T>(Read(path), Name + "/" + path);
    return std::static_pointer_cast<T>(asset);
  }

  // Frees the archive's memory. With `allObjects`, also clears the cache of loaded assets. Each asset is then freed as
  // soon as it is no longer in use.
  void Unload(bool allObjects);

private:
  std::string FindPath(std::string_view assetName) const;  // Returns an empty path if there is no such asset.
  std::string Read(const std::string& path) const;

  std::string bytes;
  std::unique_ptr<zip, void (*)(zip*)> archive;  // Reads from `bytes`. Null after Unload.
  std::vector<std::string> assetNames;
};

}  // namespace Lib::Res::Ab
