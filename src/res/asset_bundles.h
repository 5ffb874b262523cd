#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "base/dictionary.h"
#include "base/fields.h"
#include "engine/core/coroutine.h"

// Asset bundles are parts of the game that a server can provide after the installation. So far there are none, because
// the game contains everything itself. Requests for bundles fail, but the server's information about them can be read.
namespace Lib::Res::Ab {

// Lists the sets of bundles that each version of the game can use, with one version per line: "503-12,13".
class VersionCompatibility {
public:
  // Stops at the first invalid line and returns an error message. Returns an empty string if all lines are valid.
  std::string Load(std::string_view text);
  int GetAssetBundleCodeFor(int appCode) const;  // Returns the newest set for this version, or -1.

private:
  // The sets of bundles that each version of the game can use.
  Lib::DbDictionary<int64_t, std::vector<int>> bundleCodes;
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

// Asks the server which bundles there are. Never downloads any, because the game contains all of their content.
class AssetBundleManager {
public:
  using SuccessCallback = std::function<void()>;
  using ErrorCallback = std::function<void(const std::string& error)>;
  static constexpr int NoBundleCode = -1;

  std::string RemoteUrl = "http://127.0.0.1:8503/bundles";
  int AssetBundleCode = NoBundleCode;  // The set for this version of the game.
  // What the server has sent about each bundle, by the bundle's name in lower case.
  Lib::DbDictionary<std::string, Ab::AssetBundleExternalInfo> AssetBundleExternalInfo;

  Engine::Coroutine DownloadAssetBundleVersionsList(SuccessCallback onFinish, ErrorCallback onFailed);
  Engine::Coroutine DownloadExternalInfo(SuccessCallback onFinished, ErrorCallback onFailed);

  std::vector<std::string> GetAssetBundlesForUpdate() const { return {}; }
  void LoadBundle(const std::string& name, const ErrorCallback& onFailed) const {
    onFailed("Asset bundle with name " + name + " doesn't exist");
  }
  bool CleanBundleCache() const { return true; }

private:
  Engine::Coroutine DownloadText(std::string path, std::string operation,
                                 std::function<void(const std::string& text)> onDownloaded, ErrorCallback onFailed);
};

}  // namespace Lib::Res::Ab
