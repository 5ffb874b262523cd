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

// Asset bundles are archives with additional assets. Some can be part of the game, and a server can provide others after
// the installation. So far, the game never downloads any, because it contains everything itself. docs/how_to.md
// describes the files on the server.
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

// Decides which bundles may be downloaded now, for example only those that a new player already needs.
class IDownloadGroupResolver {
public:
  virtual ~IDownloadGroupResolver() = default;
  virtual bool CanBeDownloaded(const std::string& bundleName) const = 0;
  virtual int ActiveGroup() const = 0;  // The highest download group that is allowed now.
};

// The bundle in which a name was found.
struct AssetBundleResult {
  std::string BundleName;
  std::string AssetName;  // The name of the asset that was found, or the requested name if that is a bundle.
  bool Cached = false;    // Whether the bundle and everything that it needs can be loaded without a download.
  bool Local = false;     // Whether it is part of the game.
  std::shared_ptr<const AssetBundleManifest> Manifest;  // The manifest that lists the bundle.
};

// Downloads asset bundles, stores them on the device and loads them.
//
// The order of the calls: DownloadAssetBundleVersionsList determines the set of bundles for this version of the game,
// DownloadManifest and DownloadExternalInfo read what this set contains. Then bundles can be downloaded and loaded.
//
// All callbacks can be empty. After StopAllDownloads, the callbacks of what was running aren't called at all.
class AssetBundleManager final : public Engine::Component {
public:
  using SuccessCallback = std::function<void()>;
  using ErrorCallback = std::function<void(const std::string& error)>;
  using NamesCallback = std::function<void(const std::vector<std::string>& bundleNames)>;
  using BundleCallback = std::function<void(const std::shared_ptr<AssetBundle>& bundle)>;
  using ProgressCallback = std::function<void(const std::string& url, float progress)>;  // From 0 to 1.
  using AllProgressCallback = std::function<void(const DownloadAllABProgress& progress)>;
  static constexpr int NoBundleCode = -1;
  static constexpr const char* PlatformFolder = "Android";  // Also the name of the manifest's bundle on the server.
  static constexpr const char* ManifestAsset = "assetbundlemanifest";
  static constexpr const char* ExternalInfoFile = "externalabinfo.json";

  static Ref<AssetBundleManager> CreateInstance(Ref<Engine::Object> parent, Engine::HttpClient& http,
                                                Engine::DataFolder& folder);

  std::string RemoteUrl;        // The folder with all sets of bundles on the server. Set it before any download.
  std::string LocalUrl = "ab";  // The folder with the bundles that are part of the game, in Engine::Assets.
  int AppCode = Version_Platform::BundleCode();
  int AssetBundleCode = NoBundleCode;  // The set for this version of the game.
  // The default resolver of GetAssetBundlesForUpdate. If null, all bundles may be downloaded.
  std::shared_ptr<const IDownloadGroupResolver> DownloadGroupResolver;
  // Called with the URL if a download has made no progress for 20 seconds. The download isn't cancelled.
  std::function<void(const std::string& url)> TimeOut;

  Engine::Coroutine DownloadAssetBundleVersionsList(SuccessCallback onFinish, ErrorCallback onFailed);
  Engine::Coroutine DownloadManifest(SuccessCallback onFinished, ErrorCallback onFailed);
  Engine::Coroutine DownloadExternalInfo(SuccessCallback onFinished, ErrorCallback onFailed);
  // Lists the assets of bundles for which DownloadExternalInfo has no information. Bundle "x" needs a cached bundle
  // "x.manifest", which contains empty files with the same names.
  Engine::Coroutine DownloadSubManifestsCoroutine(SuccessCallback onFinished, ErrorCallback onFailed);
  void InitAssetBundlesFromStreamingAssets();  // Reads which bundles are part of the game.

  // Returns the bundle with this name, or otherwise the first one that contains an asset whose path ends with it. Leave
  // out the extension. For assets, case is ignored. If a bundle is part of the game and the server has another version,
  // returns the server's as soon as it is cached.
  std::optional<AssetBundleResult> ExistsAssetBundle(std::string_view resourceName, bool assetBundleOnly = false) const;
  // Whether the current version of the bundle and of everything that it needs is on the device.
  bool IsLocalAssetBundleCached(std::string_view bundleName) const;
  bool IsRemoteAssetBundleCached(std::string_view bundleName) const;
  // Returns the MD5 checksum of the bundle on the server, or an empty string if the server's manifest doesn't list it.
  std::string GetRemoteBundleHash(std::string_view bundleName) const {
    return remote.Manifest ? remote.Manifest->GetAssetBundleHash(bundleName) : "";
  }
  // Returns the server's bundles that are neither cached nor part of the game, and may be downloaded now.
  std::vector<std::string> GetAssetBundlesForUpdate(const IDownloadGroupResolver* resolver = nullptr) const;
  // What the server has sent about each bundle, by the bundle's name in lower case.
  const Lib::DbDictionary<std::string, Ab::AssetBundleExternalInfo>& AssetBundleExternalInfo() const {
    return remote.Infos;
  }

  // Stores all bundles of GetAssetBundlesForUpdate on the device, at most `parallelDownloads` at the same time. At the
  // end, calls `onFailed` with the bundles that have failed, if there are any, and then `onFinished` with the others.
  // After a timeout, no more downloads are started, and the remaining bundles count as failed.
  Engine::Coroutine DownloadAllAssetBundles(NamesCallback onFinished, NamesCallback onFailed,
                                            AllProgressCallback onProgress, int parallelDownloads = 1);

  // Loads a bundle and everything that it needs, and keeps them in memory until they are unloaded. If all of them are
  // on the device, the callback is called immediately. With `onlyIfCached`, fails instead of downloading anything.
  void LoadBundle(std::string name, BundleCallback onFinished, ErrorCallback onFailed, ProgressCallback onProgress = {},
                  bool onlyIfCached = false);
  Engine::Coroutine LoadBundleCoroutine(std::string name, BundleCallback onFinished, ErrorCallback onFailed,
                                        ProgressCallback onProgress = {}, bool onlyIfCached = false);
  // Loads an asset from a bundle that is on the device. T is a type that DecodeAsset supports.
  template <class T>
  Engine::Coroutine LoadAssetFromAssetBundleCoroutine(std::string bundleName, std::string assetName,
                                                      std::function<void(std::shared_ptr<T>)> onFinished,
                                                      ErrorCallback onFailed);

  // Unloads a bundle and everything that it needs, even if other bundles need it, too. Returns false if the bundle
  // wasn't loaded. Without `allObjects`, the assets that have been loaded from it are kept until UnloadAllBundles(true)
  // is called. If the same version of the bundle is loaded again by then, it returns the same objects.
  bool UnloadBundle(std::string name, bool allObjects);
  void UnloadAllBundles(bool allObjects);
  void StopAllDownloads();
  bool CleanBundleCache();  // Deletes all bundles from the device. Returns false if that fails.

  // Write to the log "assetBundleManager".
  void PrintAssetBundles() const;
  static void PrintAssetsInAssetBundle(const AssetBundle& bundle);

  void Frame() override;

private:
  static constexpr const char* CacheFolder = "AssetBundles";  // In the game's data folder.
  static constexpr int MinBytesPerSecond = 1000;              // Slower downloads time out.

  // The bundles on the server, or those that are part of the game.
  struct Catalogue {
    std::shared_ptr<const AssetBundleManifest> Manifest;  // Null if there are no bundles.
    std::vector<std::string> BundleNames;
    // The keys of both tables are the bundles' names in lower case.
    Lib::DbDictionary<std::string, Ab::AssetBundleExternalInfo> Infos;
    Lib::DbDictionary<std::string, std::vector<std::string>> AssetNames;  // In lower case and without extension.

    void SetManifest(AssetBundle& manifestBundle);
    // Ignores case, and returns the name as the manifest spells it. Returns null if there is no such bundle.
    const std::string* FindName(std::string_view anyCaseName) const;
    bool HasWithDependencies(std::string_view bundleName,
                             const std::function<bool(const std::string& name)>& isOnDevice) const;
  };
  struct Request;

  static const Dbg::BaseLog& Log() { return Dbg::Logging::Get("assetBundleManager"); }
  // A stored bundle is identified by its hash. So a new version is a new file.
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

  // Both return a running request, or one that is over because the bundle is on the device or can't be loaded.
  std::shared_ptr<Request> RequestBundle(const std::string& name, bool onlyIfCached);
  std::shared_ptr<Request> RequestRemoteBundle(const std::string& name, bool onlyIfCached);
  std::shared_ptr<Request> StartDownload(const std::string& name, std::optional<std::string> hash);
  void FinishDownload(Request& request);
  void ExpectDiskSpace(uintmax_t bundleSize) const;   // Throws an Error if the bundle would fill the disk.
  int64_t SizeOf(std::string_view bundleName) const;  // In bytes. 0 if the server hasn't sent the size.
  void DeleteOutdatedBundles();

  Catalogue remote, local;
  Lib::DbDictionary<std::string, std::shared_ptr<AssetBundle>> loadedBundles;
  // The assets from each version of a bundle, by its name and hash. They are kept when the bundle itself is unloaded.
  std::map<std::pair<std::string, std::string>, std::shared_ptr<AssetBundle::LoadedAssets>> loadedAssets;
  std::vector<std::shared_ptr<Request>> requests;  // All running downloads of bundles.
  int stopCount = 0;                               // Tells coroutines that StopAllDownloads was called.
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
