#pragma once

#include <map>
#include <string>
#include <vector>

#include "base/dictionary.h"

namespace Lib::Res::Ab {

// The input for building an asset bundle: its files and settings.
struct AssetBundleSource {
  std::map<std::string, std::string> Files;  // Maps the path of each asset, such as "Sprites/Hero.png", to its content.
  std::vector<std::string> Dependencies;
  int DownloadGroup = 0;
  bool BuiltIn = false;
};

// Builds a set of asset bundles, for the make_asset_bundles program and for tests. Returns the files to put into the
// set's folder on the server, as a map from file name to content: the bundles, their manifest and externalabinfo.json.
// The output is deterministic, so players don't have to download unchanged bundles again.
std::map<std::string, std::string> BuildAssetBundles(
    const Lib::DbDictionary<std::string, AssetBundleSource>& sourceByName);

}  // namespace Lib::Res::Ab
