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

// An opened asset bundle: a ZIP archive with assets, which AssetBundleManager downloads. The files aren't unpacked to
// the disk.
class AssetBundle {
public:
  static constexpr size_t MaxAssetSize = 128 << 20;  // In bytes. Small archives can unpack to huge files.
  using LoadedAssets = std::map<std::pair<std::string, std::type_index>, std::shared_ptr<void>>;  // By path and type.

  AssetBundle(std::string archive, std::string name);  // Throws an Error if `archive` isn't a valid ZIP archive.
  AssetBundle(const AssetBundle&) = delete;

  const std::string Name;
  // The assets that Load has returned. Two copies of the same bundle can share them, and then return the same objects.
  std::shared_ptr<LoadedAssets> Loaded = std::make_shared<LoadedAssets>();
  const std::vector<std::string>& AssetNames() const { return assetNames; }  // Paths such as "Sprites/Hero.png".

  // Returns the form in which assets are searched: "sprites/hero" for "Sprites/Hero.big.png".
  static std::string SearchName(std::string_view path);

  // An asset is identified by its path or the end of it, without the extension. Case is ignored: "sprites/hero" and
  // "Hero" both find "Sprites/Hero.png".
  bool Contains(std::string_view assetName) const { return !FindPath(assetName).empty(); }

  // Returns the same object whenever it is called with the same asset and type. Returns null if there is no such asset,
  // or if the bundle was unloaded before the asset was first needed. Throws an Error if the file can't be read as a T.
  template <class T>
  std::shared_ptr<T> Load(std::string_view assetName) {
    std::string path = FindPath(assetName);
    std::shared_ptr<void>& asset = (*Loaded)[{path, typeid(T)}];
    if (!asset && archive && !path.empty()) asset = DecodeAsset<T>(Read(path), Name + "/" + path);
    return std::static_pointer_cast<T>(asset);
  }

  // Frees the archive's memory. With `allObjects`, also forgets the assets that have been loaded, which then exist only
  // as long as somebody uses them.
  void Unload(bool allObjects);

private:
  std::string FindPath(std::string_view assetName) const;  // Returns an empty path if there is no such asset.
  std::string Read(const std::string& path) const;

  std::string bytes;
  std::unique_ptr<zip, void (*)(zip*)> archive;  // Reads from `bytes`. Null after Unload.
  std::vector<std::string> assetNames;
};

}  // namespace Lib::Res::Ab
