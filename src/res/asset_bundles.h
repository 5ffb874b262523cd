#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "base/dictionary.h"
#include "base/fields.h"
#include "engine/core/coroutine.h"

// Parts of the game that a server could hand out after the installation, in sets of bundles. Everything comes with the
// game, so no bundle is ever here, and whoever asks for one is told so. What a server publishes about them can be read.
namespace Lib::Res::Ab {

// Which sets each version of the game can use, a line for each: "503-12,13".
class VersionCompatibility {
public:
  std::string Load(std::string_view text);       // Reads up to the first wrong line, and tells what is wrong with it.
  int GetAssetBundleCodeFor(int appCode) const;  // The newest set, or -1.

private:
  Lib::DbDictionary<int64_t, std::vector<int>> list;
};

struct AssetBundleExternalInfo {
  int64_t Size = 0;  // Bytes.
  int DownloadGroup = 0;
  std::string AssetHash;
  std::string TypeTreeHash;
  std::vector<std::string> Assets;
  bool BuiltIn = false;
  FIELDS(Size, DownloadGroup, AssetHash, TypeTreeHash, Assets, BuiltIn)
};

// Asks which sets of further content there are. All of it comes with the game so far, so there is nothing to load.
class AssetBundleManager {
public:
  using Finished = std::function<void()>;
  using Failed = std::function<void(const std::string& error)>;
  static constexpr int NoBundleCode = -1;

  std::string RemoteUrl = "http://127.0.0.1:8503/bundles";
  int AssetBundleCode = NoBundleCode;  // The set for this version of the game.
  Lib::DbDictionary<std::string, Ab::AssetBundleExternalInfo> AssetBundleExternalInfo;  // By name, in small letters.

  Engine::Coroutine DownloadAssetBundleVersionsList(Finished onFinish, Failed onFailed);
  Engine::Coroutine DownloadExternalInfo(Finished onFinished, Failed onFailed);

  std::vector<std::string> GetAssetBundlesForUpdate() const { return {}; }
  void LoadBundle(const std::string& name, const Failed& onFailed) const {
    onFailed("Asset bundle with name " + name + " doesn't exist");
  }
  bool CleanBundleCache() const { return true; }

private:
  Engine::Coroutine Fetch(std::string path, std::string operation, std::function<void(const std::string& text)> read,
                          Failed onFailed);
};

}  // namespace Lib::Res::Ab
