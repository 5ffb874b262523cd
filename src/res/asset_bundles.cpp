/*
 * Reads the lists of asset bundles on the server and in the game's own assets, finds bundles and
 * assets by name, and tells which bundles are on the device. DownloadAssetBundleVersionsList has
 * to finish first, because the code that it stores is part of the URL of the external info. What
 * is read ends up in two catalogues, `remote` and `local`. Searches and cache checks compare the
 * hashes in their manifests to choose between a packaged and a downloaded copy.
 */
#include "res/asset_bundles.h"

#include <fmt/format.h>

#include <algorithm>
#include <filesystem>
#include <sstream>

#include "base/logging.h"
#include "base/numbers.h"
#include "engine/core/world.h"
#include "engine/system/http.h"

namespace Lib::Res::Ab {

using Engine::Coroutine;

namespace {

bool Contains(const std::vector<std::string>& names, std::string_view name) {
  return std::ranges::find(names, name) != names.end();
}

}  // namespace

// Parses lines such as "503-12,13": version 503 of the game can use sets 12 and 13.
std::string VersionCompatibility::Load(std::string_view text) {
  std::istringstream lines{std::string(text)};
  for (std::string line; std::getline(lines, line);) {
    size_t dash = line.find('-');
    std::optional<int> appCode = ParseInt(line.substr(0, dash));
    // An empty line has no dash, so it ends the reading too. The lines before it stay in
    // `bundleCodes`.
    if (dash == line.npos || !appCode) return "couldn't parse app code from \"" + line + "\"";
    if (bundleCodes.Contains(*appCode)) return fmt::format("App Code included twice {}", *appCode);
    std::vector<int> codes;
    std::istringstream codeList(line.substr(dash + 1));
    for (std::string codeText; std::getline(codeList, codeText, ',');) {
      std::optional<int> code = ParseInt(codeText);
      if (!code) return "couldn't parse ab codes from \"" + line + "\"";
      codes.push_back(*code);
    }
    // A line such as "503-" is valid but adds no entry. GetAssetBundleCodeFor relies on this,
    // because the maximum of an empty list is undefined.
    if (!codes.empty()) bundleCodes.Set(*appCode, codes);
  }
  return "";
}

int VersionCompatibility::GetAssetBundleCodeFor(int appCode) const {
  const std::vector<int>* codes = bundleCodes.Find(appCode);
  // The highest number counts as the newest set: "503-12,13" gives 13 for version 503.
  return codes ? std::ranges::max(*codes) : AssetBundleManager::NoBundleCode;
}

Ref<AssetBundleManager> AssetBundleManager::CreateInstance(Ref<Engine::Object> parent, Engine::HttpClient& http,
                                                           Engine::DataFolder& folder) {
  Ref<AssetBundleManager> manager = Engine::Object::New("AssetBundleManager", parent)->Add<AssetBundleManager>();
  // The manager only keeps pointers to the client and the folder, so both must outlive it.
  manager->http = &http;
  manager->folder = &folder;
  return manager;
}

// Calls at most one of the two callbacks. The parameters are taken by value because the coroutine
// still needs them after the caller has returned.
Coroutine AssetBundleManager::DownloadText(std::string path, std::string operation,
                                           std::function<void(const std::string& text)> read,
                                           SuccessCallback onFinished, ErrorCallback onFailed) {
  std::string url = RemoteUrl + path;
  auto request = http->Start({.Url = url, .IsIdempotent = true, .MinBytesPerSecond = MinBytesPerSecond});
  co_await Engine::Until([&] { return request->IsDone; });
  std::string error;
  if (!request->Error.empty()) {
    error = fmt::format("AssetBundleManager.{}() from + {} {}", operation, url, request->Error);
  } else {
    // An Error from `read` is turned into the message for `onFailed`. The callbacks run outside
    // this block, so an Error that they throw isn't mistaken for an invalid file.
    try {
      read(request->Body);
    } catch (const Error& invalidFile) {
      error = invalidFile.what();
    }
  }
  if (error.empty() && onFinished) onFinished();
  if (!error.empty() && onFailed) onFailed(error);
}

Coroutine AssetBundleManager::DownloadAssetBundleVersionsList(SuccessCallback onFinish, ErrorCallback onFailed) {
  auto read = [this](const std::string& text) {
    VersionCompatibility versions;
    // If a line is invalid, the lines before it can still be used.
    if (std::string error = versions.Load(text); !error.empty()) Log().Error("VersionCompatibility.txt: " + error);
    // Stored before the check, so if no set fits, the code from an earlier download is replaced by
    // NoBundleCode. The Error below then reaches `onFailed` through DownloadText.
    AssetBundleCode = versions.GetAssetBundleCodeFor(AppCode);
    if (AssetBundleCode == NoBundleCode)
      throw Error(fmt::format("No compatible assetBundle found for appCode {}", AppCode));
  };
  return DownloadText("/VersionCompatibility.txt", "DownloadAssetBundleVersionsList", read, std::move(onFinish),
                      std::move(onFailed));
}

Coroutine AssetBundleManager::DownloadExternalInfo(SuccessCallback onFinished, ErrorCallback onFailed) {
  auto read = [this](const std::string& text) { ReadExternalInfo(text, remote, /*onlyBuiltIn*/ false); };
  // The path is built right away, not when the coroutine resumes, so AssetBundleCode must already
  // be set. For set 13, it is "/13/Android/externalabinfo.json".
  return DownloadText(fmt::format("/{}/{}/{}", AssetBundleCode, PlatformFolder, ExternalInfoFile),
                      "DownloadExternalInfo", read, std::move(onFinished), std::move(onFailed));
}

void AssetBundleManager::ReadExternalInfo(const std::string& text, Catalogue& catalogue, bool onlyBuiltIn) {
  // Filled separately and moved into the catalogue at the end, so a file that turns out to be
  // invalid halfway leaves the old tables unchanged.
  decltype(catalogue.Infos) infos;
  decltype(catalogue.AssetNames) assetNames;
  Json infoByName = Json::Parse(text, ExternalInfoFile);
  if (!infoByName.IsObject())
    throw Error(
        fmt::format("{} should contain an object, but it contains {}", ExternalInfoFile, infoByName.Describe()));
  for (auto [name, json] : infoByName) {
    auto info = ReadRecord<Ab::AssetBundleExternalInfo>(json);
    if (onlyBuiltIn && !info.BuiltIn) continue;
    // Must come before the next line, which moves `info` and its list of assets away.
    assetNames.Set(Extensions::ToLower(name), SearchNames(info.Assets));
    infos.Set(Extensions::ToLower(name), std::move(info));
  }
  catalogue.Infos = std::move(infos);
  catalogue.AssetNames = std::move(assetNames);
}

std::vector<std::string> AssetBundleManager::SearchNames(const std::vector<std::string>& assetPaths) {
  std::vector<std::string> names;
  for (const std::string& path : assetPaths) names.push_back(AssetBundle::SearchName(path));
  return names;
}

Coroutine AssetBundleManager::DownloadSubManifestsCoroutine(SuccessCallback onFinished, ErrorCallback onFailed) {
  constexpr const char* extension = ".manifest";
  std::vector<std::string> failedBundles;
  // A copy, because the coroutine pauses after each bundle, and the list in `remote` could be
  // replaced in the meantime.
  std::vector<std::string> names = remote.BundleNames;
  for (const std::string& name : names) {
    if (name.ends_with(extension)) continue;
    bool isRead = false;
    // Only sets the flag on success, so LoadBundle needs no error callback: if the flag is still
    // false afterwards, the bundle counts as failed.
    auto readNames = [&](const std::shared_ptr<AssetBundle>& subManifest) {
      remote.AssetNames.Set(Extensions::ToLower(name), SearchNames(subManifest->AssetNames()));
      isRead = true;
    };
    // With `onlyIfCached`, nothing is downloaded and the callback runs before LoadBundle returns.
    // That is why `isRead` can be checked below, and why the callback may refer to local
    // variables.
    LoadBundle(name + extension, readNames, /*onFailed*/ {}, /*onProgress*/ {}, /*onlyIfCached*/ true);
    UnloadBundle(name + extension, /*allObjects*/ false);
    // One failure doesn't stop the loop. The asset names of the other bundles are still stored,
    // even though `onFailed` is called at the end instead of `onFinished`.
    if (!isRead) failedBundles.push_back(name);
    co_await Engine::NextFrame();  // Don't read all files in the same frame.
  }
  if (failedBundles.empty() && onFinished) onFinished();
  if (!failedBundles.empty() && onFailed)
    onFailed("Couldn't download submanifests " + Extensions::JoinToString(failedBundles));
}

void AssetBundleManager::InitAssetBundlesFromStreamingAssets() {
  // Cleared first and only assigned again as the last step, so `local` stays empty if a file is
  // missing or invalid, and is never half filled.
  local = {};
  const Engine::Assets& assets = Engine::World::Current().Assets;
  std::string manifestFile = LocalUrl + "/" + ManifestAsset, infoFile = LocalUrl + "/" + ExternalInfoFile;
  if (!assets.Has(manifestFile, "") || !assets.Has(infoFile, "")) return;
  Engine::RunGuarded("reading the packaged asset bundles", [&] {
    Catalogue packaged;
    ReadExternalInfo(assets.Read(infoFile, ""), packaged, /*onlyBuiltIn*/ true);
    AssetBundle manifest(assets.Read(manifestFile, ""), manifestFile);
    packaged.SetManifest(manifest);
    // `Infos` only has the built-in bundles here, so this drops all others from the names. The
    // manifest itself still lists them, so a bundle that depends on one of them doesn't count as
    // cached locally.
    std::erase_if(packaged.BundleNames,
                  [&](const std::string& name) { return !packaged.Infos.Contains(Extensions::ToLower(name)); });
    local = std::move(packaged);
  });
}

// Everything that can fail while reading the manifest happens before `Manifest` is assigned, so an
// invalid file leaves the previous manifest and names in place.
void AssetBundleManager::Catalogue::SetManifest(AssetBundle& manifestBundle) {
  std::shared_ptr<std::string> text = manifestBundle.Load<std::string>(ManifestAsset);
  if (!text) throw Error(fmt::format("{} contains no file named {}.json", manifestBundle.Name, ManifestAsset));
  Manifest = std::make_shared<AssetBundleManifest>(Json::Parse(*text, ManifestAsset));
  BundleNames = Manifest->GetAllAssetBundles();
}

// The tables have lowercase keys, but the manifest and the files use the original spelling, so
// this translates back. The returned pointer refers to an element of `BundleNames` and is invalid
// once that list changes.
const std::string* AssetBundleManager::Catalogue::FindName(std::string_view anyCaseName) const {
  auto name = std::ranges::find_if(
      BundleNames, [&](const std::string& bundle) { return Extensions::EqualsIgnoreCase(bundle, anyCaseName); });
  return name == BundleNames.end() ? nullptr : &*name;
}

// Only searches the server's bundles and compares the whole name, unlike ExistsAssetBundle, which
// accepts a matching ending. Bundles that have asset names but aren't in the manifest are passed
// over.
std::string AssetBundleManager::FindBundleWithAsset(std::string_view assetName) const {
  for (const auto& [lowercaseName, assets] : remote.AssetNames) {
    const std::string* bundle = Contains(assets, assetName) ? remote.FindName(lowercaseName) : nullptr;
    if (bundle) return *bundle;
  }
  return "";
}

std::optional<AssetBundleResult> AssetBundleManager::ExistsAssetBundle(std::string_view resourceName,
                                                                       bool assetBundleOnly) const {
  auto makeResult = [&](const Catalogue& catalogue, const std::string& bundle, std::string_view asset) {
    // The catalogues are told apart by their address, so the helpers below must pass on a
    // reference to the member and not a copy.
    bool isLocal = &catalogue == &local;
    return AssetBundleResult{.BundleName = bundle,
                             .AssetName = std::string(asset),
                             .Cached = isLocal ? IsLocalAssetBundleCached(bundle) : IsRemoteAssetBundleCached(bundle),
                             .Local = isLocal,
                             .Manifest = catalogue.Manifest};
  };
  auto findBundle = [&](const Catalogue& catalogue) -> std::optional<AssetBundleResult> {
    if (!Contains(catalogue.BundleNames, resourceName)) return std::nullopt;
    return makeResult(catalogue, std::string(resourceName), resourceName);
  };
  auto findAsset = [&](const Catalogue& catalogue) -> std::optional<AssetBundleResult> {
    std::string ending = Extensions::ToLower(resourceName);
    for (const auto& [lowercaseName, assets] : catalogue.AssetNames) {
      // The stored names are lowercase, so "UI/Icon" finds "assets/ui/icon". The first match wins.
      auto asset = std::ranges::find_if(assets, [&](const auto& name) { return name.ends_with(ending); });
      const std::string* bundle = asset == assets.end() ? nullptr : catalogue.FindName(lowercaseName);
      if (bundle) return makeResult(catalogue, *bundle, *asset);
    }
    return std::nullopt;
  };

  std::optional<AssetBundleResult> remoteResult = findBundle(remote), localResult = findBundle(local);
  // A bundle's name takes priority over assets: if either catalogue has such a bundle, no assets
  // are searched.
  if (!remoteResult && !localResult && !assetBundleOnly) {
    remoteResult = findAsset(remote);
    localResult = findAsset(local);
  }
  // With a match in only one catalogue, there is nothing to compare. If there is none at all, this
  // returns the empty `localResult`.
  if (!remoteResult || !localResult) return remoteResult ? remoteResult : localResult;
  std::string remoteHash = remote.Manifest->GetAssetBundleHash(remoteResult->BundleName);
  bool isDifferent = remoteHash != local.Manifest->GetAssetBundleHash(localResult->BundleName);
  // With equal hashes, the packaged copy is used. With different hashes, the server's version is
  // used only if it and its dependencies are on the device; until then, the packaged version fills
  // in.
  return isDifferent && remoteResult->Cached ? remoteResult : localResult;
}

bool AssetBundleManager::IsLocalAssetBundleCached(std::string_view bundleName) const {
  return local.HasWithDependencies(bundleName, [this](const std::string& name) { return IsPackaged(name); });
}

bool AssetBundleManager::IsRemoteAssetBundleCached(std::string_view bundleName) const {
  return remote.HasWithDependencies(bundleName, [this](const std::string& name) { return IsCurrent(name); });
}

// Needs a remote manifest that has been read. The callers here take their names from `remote`, so
// they meet this condition.
bool AssetBundleManager::IsCurrent(const std::string& name) const {
  std::string hash = remote.Manifest->GetAssetBundleHash(name);
  // A packaged bundle with the server's hash makes a download unnecessary. IsPackaged must be
  // tested first, because `local.Manifest` is null if no bundles ship with the game.
  if (IsPackaged(name) && local.Manifest->GetAssetBundleHash(name) == hash) return true;
  std::error_code error;
  // With an error code, a missing file doesn't throw. The size is then the largest possible
  // number, so the return below has to check the error as well as the size.
  uintmax_t size = std::filesystem::file_size(folder->PathOf(CachePath(hash)), error);
  return !error && size > 0;  // A power cut can leave empty files.
}

bool AssetBundleManager::IsPackaged(const std::string& name) const {
  return Contains(local.BundleNames, name) && Engine::World::Current().Assets.Has(LocalUrl + "/" + name, "");
}

bool AssetBundleManager::Catalogue::HasWithDependencies(
    std::string_view bundleName, const std::function<bool(const std::string& name)>& isOnDevice) const {
  // The name is checked first because GetAllDependencies returns an empty list for an unknown
  // bundle, which would pass the last test. It also avoids using a null `Manifest`, since
  // `BundleNames` is empty until one is read.
  return Contains(BundleNames, bundleName) && isOnDevice(std::string(bundleName)) &&
         std::ranges::all_of(Manifest->GetAllDependencies(bundleName), isOnDevice);
}

std::vector<std::string> AssetBundleManager::GetAssetBundlesForUpdate(const IDownloadGroupResolver* resolver) const {
  // The caller's resolver replaces the default one. If both are null, every outdated or missing
  // bundle is returned.
  if (!resolver) resolver = DownloadGroupResolver.get();
  std::vector<std::string> names;
  for (const std::string& name : remote.BundleNames) {
    // Each bundle is judged by itself: a dependency is only included if it passes the same test.
    if (!IsCurrent(name) && (!resolver || resolver->CanBeDownloaded(name))) names.push_back(name);
  }
  return names;
}

void AssetBundleManager::PrintAssetBundles() const {
  Log().Warning("List of asset bundles:\n" + Extensions::JoinToString(remote.BundleNames, "\n"));
}

// LoadAssetFromAssetBundleCoroutine calls this when an asset can't be loaded, so the log shows
// which names the bundle does contain.
void AssetBundleManager::PrintAssetsInAssetBundle(const AssetBundle& bundle) {
  Log().Warning("List of assets in " + bundle.Name + ":\n" + Extensions::JoinToString(bundle.AssetNames(), "\n"));
}

}  // namespace Lib::Res::Ab
