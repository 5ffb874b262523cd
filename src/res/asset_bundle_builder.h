#pragma once

#include <map>
#include <string>
#include <vector>

#include "base/dictionary.h"

namespace Lib::Res::Ab {

// The input for building an asset bundle: its files and settings.
struct AssetBundleSource {
  std::map<std::string, std::string> Files;  // The content of each asset by its path, such as "Sprites/Hero.png".
  std::vector<std::string> Dependencies;
  int DownloadGroup = 0;
  bool BuiltIn = false;
};

// Builds a set of asset bundles, for the program make_asset_bundles and for tests. Returns the content of all files for
// the set's folder on the server, by file name: the bundles, their manifest and externalabinfo.json. The output is
// deterministic, so players don't have to download unchanged bundles again.
std::map<std::string, std::string> BuildAssetBundles(
    const Lib::DbDictionary<std::string, AssetBundleSource>& sourceByName);

}  // namespace Lib::Res::Ab
