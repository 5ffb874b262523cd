#pragma once

#include <map>
#include <string>
#include <vector>

#include "base/dictionary.h"

namespace Lib::Res::Ab {

// What an asset bundle should contain.
struct AssetBundleSource {
  std::map<std::string, std::string> Files;  // The content of each asset by its path, such as "Sprites/Hero.png".
  std::vector<std::string> Dependencies;
  int DownloadGroup = 0;
  bool BuiltIn = false;
};

// Creates a set of asset bundles, for the program make_asset_bundles and for tests. Returns the content of all files
// that belong into the set's folder on the server, by name: the bundles, their manifest and externalabinfo.json. The
// same sources always result in the same files, so players don't download unchanged bundles again.
std::map<std::string, std::string> BuildAssetBundles(
    const Lib::DbDictionary<std::string, AssetBundleSource>& sourceByName);

}  // namespace Lib::Res::Ab
