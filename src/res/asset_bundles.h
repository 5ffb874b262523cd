#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/dictionary.h"
#include "base/fields.h"
#include "base/logging.h"
#include "base/text.h"
#include "base/version.h"
#include "engine/core/component_class.h"
#include "engine/core/coroutine.h"
#include "engine/system/data_folder.h"
#include "engine/system/log.h"
#include "res/asset_bundle.h"
#include "res/asset_bundle_manifest.h"
#include "res/download_progress.h"

namespace Engine {
class HttpClient;
struct HttpCall;
}  // namespace Engine

// Asset bundles are archives with additional assets. They can ship with the game or be downloaded from a server.
// Currently, the game doesn't download any, because all of its assets are installed with it. docs/how_to.md describes
// the files on the server.
namespace Lib::Res::Ab {

// Maps each version of the game to the sets of asset bundles that it can use. Read from a text file with one version
// per line, such as "503-12,13".
class VersionCompatibility {
public:
  // Stops at the first invalid line and returns an error message. Returns an empty string if all lines are valid.
  std::string Load(std::string_view text);
  int GetAssetBundleCodeFor(int appCode) const;  // Returns the newest set for this version, or -1.

private:
  // Keyed by the version's app code.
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

// Decides which bundles may be downloaded now, for example only those that new players need.
class IDownloadGroupResolver {
public:
  virtual ~IDownloadGroupResolver() = default;
  virtual bool CanBeDownloaded(const std::string& bundleName) const = 0;
  virtual int ActiveGroup() const = 0;  // The highest download group that is currently allowed.
};

// The result of searching for a bundle or an asset by name.
struct AssetBundleResult {
  std::string BundleName;
  std::string AssetName;  // The asset that was found, or the bundle's name if the search was for the bundle itself.
  bool Cached = false;    // Whether the bundle and its dependencies can be loaded without a download.
  bool Local = false;     // Whether the bundle ships with the game.
  std::shared_ptr<const AssetBundleManifest> Manifest;  // The manifest that lists the bundle.
};

// Downloads asset bundles, stores them on the device and loads them.
//
// First call DownloadAssetBundleVersionsList, which selects the set of bundles for this version of the game. Then call
// DownloadManifest and DownloadExternalInfo, which read the set's contents. After that, bundles can be downloaded and
// loaded.
//
// All callbacks are optional. StopAllDownloads cancels downloads of bundles and of the manifest without calling their
// callbacks.
class AssetBundleManager final : public Engine::Component {
public:
  using SuccessCallback = std::function<void()>;
  using ErrorCallback = std::function<void(const std::string& error)>;
  using NamesCallback = std::function<void(const std::vector<std::string>& bundleNames)>;
  using BundleCallback = std::function<void(const std::shared_ptr<AssetBundle>& bundle)>;
  using ProgressCallback = std::function<void(const std::string& url, float progress)>;  // From 0 to 1.
  using AllProgressCallback = std::function<void(const DownloadAllABProgress& progress)>;
  static constexpr int NoBundleCode = -1;
  static constexpr const char* PlatformFolder = "Android";  // Also the name of the manifest bundle on the server.
  static constexpr const char* ManifestAsset = "assetbundlemanifest";
  static constexpr const char* ExternalInfoFile = "externalabinfo.json";

  static Ref<AssetBundleManager> CreateInstance(Ref<Engine::Object> parent, Engine::HttpClient& http,
                                                Engine::DataFolder& folder);

  std::string RemoteUrl;        // The URL of the folder with all sets of bundles. Set this before downloading anything.
  std::string LocalUrl = "ab";  // The folder in Engine::Assets with the bundles that ship with the game.
  int AppCode = Version_Platform::BundleCode();
  int AssetBundleCode = NoBundleCode;  // The set for this version of the game.
  // The default resolver for GetAssetBundlesForUpdate. If null, all bundles may be downloaded.
  std::shared_ptr<const IDownloadGroupResolver> DownloadGroupResolver;
  // Called with the URL if a download has made no progress for 20 seconds. The download isn't cancelled.
  std::function<void(const std::string& url)> TimeOut;

  Engine::Coroutine DownloadAssetBundleVersionsList(SuccessCallback onFinish, ErrorCallback onFailed);
  Engine::Coroutine DownloadManifest(SuccessCallback onFinished, ErrorCallback onFailed);
  Engine::Coroutine DownloadExternalInfo(SuccessCallback onFinished, ErrorCallback onFailed);
  // An alternative to DownloadExternalInfo for finding out which assets each bundle contains. For each bundle "x",
  // reads a bundle "x.manifest", which must be on the device and contains an empty file for each asset.
  Engine::Coroutine DownloadSubManifestsCoroutine(SuccessCallback onFinished, ErrorCallback onFailed);
  void InitAssetBundlesFromStreamingAssets();  // Reads the list of bundles that ship with the game.

  // Searches for a bundle with this name. If there is none and `assetBundleOnly` is false, searches for an asset whose
  // path without extension ends with this name, ignoring case. If a bundle ships with the game but the server has a
  // different version, returns the server's version once it is cached.
  std::optional<AssetBundleResult> ExistsAssetBundle(std::string_view resourceName, bool assetBundleOnly = false) const;
  // Return whether the current versions of the bundle and its dependencies are on the device.
  bool IsLocalAssetBundleCached(std::string_view bundleName) const;
  bool IsRemoteAssetBundleCached(std::string_view bundleName) const;
  // Returns the MD5 checksum of the bundle on the server, or an empty string if the server's manifest doesn't list it.
  std::string GetRemoteBundleHash(std::string_view bundleName) const {
    return remote.Manifest ? remote.Manifest->GetAssetBundleHash(bundleName) : "";
  }
  // Returns the server's bundles that may be downloaded now and whose current version isn't on the device yet.
  std::vector<std::string> GetAssetBundlesForUpdate(const IDownloadGroupResolver* resolver = nullptr) const;
  // The server's information about each bundle, keyed by the bundle's lowercase name.
  const Lib::DbDictionary<std::string, Ab::AssetBundleExternalInfo>& AssetBundleExternalInfo() const {
    return remote.Infos;
  }

  // Downloads all bundles that GetAssetBundlesForUpdate returns, up to `parallelDownloads` at a time. At the end, calls
  // `onFailed` with the names of the bundles that failed, if any, and then `onFinished` with the others. After a
  // timeout, no more downloads are started, and the remaining bundles count as failed.
  Engine::Coroutine DownloadAllAssetBundles(NamesCallback onFinished, NamesCallback onFailed,
                                            AllProgressCallback onProgress, int parallelDownloads = 1);

  // Loads a bundle and its dependencies, and keeps them in memory until they are unloaded. If all of them are on the
  // device, the callback is called immediately. With `onlyIfCached`, fails instead of downloading anything.
  void LoadBundle(std::string name, BundleCallback onFinished, ErrorCallback onFailed, ProgressCallback onProgress = {},
                  bool onlyIfCached = false);
  Engine::Coroutine LoadBundleCoroutine(std::string name, BundleCallback onFinished, ErrorCallback onFailed,
                                        ProgressCallback onProgress = {}, bool onlyIfCached = false);
  // Loads an asset from a bundle that is on the device. T must be a type that DecodeAsset supports.
  template <class T>
  Engine::Coroutine LoadAssetFromAssetBundleCoroutine(std::string bundleName, std::string assetName,
                                                      std::function<void(std::shared_ptr<T>)> onFinished,
                                                      ErrorCallback onFailed);

  // Unloads a bundle and its dependencies, even if other bundles also depend on them. Returns false if the bundle
  // wasn't loaded. Without `allObjects`, the assets that were loaded from it are kept until UnloadAllBundles(true) is
  // called: if the same version of the bundle is loaded again before that, it returns the same objects.
  bool UnloadBundle(std::string name, bool allObjects);
  void UnloadAllBundles(bool allObjects);
  void StopAllDownloads();
  bool CleanBundleCache();  // Deletes all downloaded bundles. Returns false if that fails.

  // Write to the "assetBundleManager" log.
  void PrintAssetBundles() const;
  static void PrintAssetsInAssetBundle(const AssetBundle& bundle);

  void Frame() override;

private:
  static constexpr const char* CacheFolder = "AssetBundles";  // In the game's data folder.
  static constexpr int MinBytesPerSecond = 1000;              // Slower downloads time out.

  // The bundles on the server, or those that ship with the game.
  struct Catalogue {
    std::shared_ptr<const AssetBundleManifest> Manifest;  // Null if no manifest has been read.
    std::vector<std::string> BundleNames;
    // Both tables are keyed by the bundle's lowercase name.
    Lib::DbDictionary<std::string, Ab::AssetBundleExternalInfo> Infos;
    Lib::DbDictionary<std::string, std::vector<std::string>> AssetNames;  // Lowercase, without extension.

    void SetManifest(AssetBundle& manifestBundle);
    // Finds a bundle's name, ignoring case, and returns it as spelled in the manifest. Returns null if there is none.
    const std::string* FindName(std::string_view anyCaseName) const;
    bool HasWithDependencies(std::string_view bundleName,
                             const std::function<bool(const std::string& name)>& isOnDevice) const;
  };
  struct Request;

  static const Dbg::BaseLog& Log() { return Dbg::Logging::Get("assetBundleManager"); }
  // Downloaded bundles are named after their hash, so each version has its own file.
  static std::string CachePath(const std::string& hash) { return std::string(CacheFolder) + "/" + hash; }

  // Downloads a small file and passes it to `read`, which throws an Error if the file isn't valid.
  Engine::Coroutine DownloadText(std::string path, std::string operation,
                                 std::function<void(const std::string& text)> read, SuccessCallback onFinished,
                                 ErrorCallback onFailed);
  static void ReadExternalInfo(const std::string& text, Catalogue& catalogue, bool onlyBuiltIn);
  static std::vector<std::string> SearchNames(const std::vector<std::string>& assetPaths);
  bool IsPackaged(const std::string& name) const;
  bool IsCurrent(const std::string& name) const;  // Whether the server's version of the bundle is on the device.
  std::string FindBundleWithAsset(std::string_view assetName) const;  // Empty if there is none.

  // These functions return a running request, or a finished one if the bundle is on the device or can't be loaded.
  std::shared_ptr<Request> RequestBundle(const std::string& name, bool onlyIfCached);
  std::shared_ptr<Request> RequestRemoteBundle(const std::string& name, bool onlyIfCached);
  std::shared_ptr<Request> StartDownload(const std::string& name, std::optional<std::string> hash);
  void FinishDownload(Request& request);
  void ExpectDiskSpace(uintmax_t bundleSize) const;   // Throws an Error if the bundle would fill the disk.
  int64_t SizeOf(std::string_view bundleName) const;  // In bytes. 0 if the server didn't send the size.
  void DeleteOutdatedBundles();

  Catalogue remote, local;
  Lib::DbDictionary<std::string, std::shared_ptr<AssetBundle>> loadedBundles;
  // The assets loaded from each version of a bundle, by the bundle's name and hash. They can outlive the bundle itself.
  std::map<std::pair<std::string, std::string>, std::shared_ptr<AssetBundle::LoadedAssets>> loadedAssets;
  std::vector<std::shared_ptr<Request>> requests;  // All running bundle downloads.
  int stopCount = 0;                               // Lets coroutines detect that StopAllDownloads was called.
  Engine::HttpClient* http = nullptr;
  Engine::DataFolder* folder = nullptr;
};

template <class T>
Engine::Coroutine AssetBundleManager::LoadAssetFromAssetBundleCoroutine(
    std::string bundleName, std::string assetName, std::function<void(std::shared_ptr<T>)> onFinished,
    ErrorCallback onFailed) {
  assetName = Extensions::GetFilename(assetName);
  if (std::string name = FindBundleWithAsset(assetName); !name.empty()) bundleName = name;
  auto loadAsset = [=](const std::shared_ptr<AssetBundle>& bundle) {
    std::shared_ptr<T> asset;
    Engine::RunGuarded("an asset bundle", [&] { asset = bundle->Load<T>(assetName); });
    if (asset) {
      if (onFinished) onFinished(asset);
      return;
    }
    Log().Error("Can't load \"" + assetName + "\" from the asset bundle " + bundle->Name);
    PrintAssetsInAssetBundle(*bundle);
    if (onFailed) onFailed("Cannot load asset");
  };
  return LoadBundleCoroutine(std::move(bundleName), loadAsset, onFailed, /*onProgress*/ {}, /*onlyIfCached*/ true);
}

}  // namespace Lib::Res::Ab
