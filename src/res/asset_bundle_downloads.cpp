// The part of AssetBundleManager that downloads, loads and unloads bundles.

#include <fmt/format.h>

#include <algorithm>
#include <filesystem>
#include <set>

#include "base/digest.h"
#include "engine/core/frame_time.h"
#include "engine/core/world.h"
#include "engine/system/http.h"
#include "res/asset_bundles.h"

namespace Lib::Res::Ab {

using Engine::Coroutine;

namespace fs = std::filesystem;

// How long a download may go without any change in its progress before Frame treats it as stalled.
constexpr double StallSeconds = 20;
constexpr uintmax_t ReservedDiskSpace = 100 << 20;  // In bytes. Downloads must leave this much space free.

// A request to load one bundle. Callers that need the same download share its request.
struct AssetBundleManager::Request {
  Request(std::string bundleName, std::string url, std::optional<std::string> hash)
      : BundleName(std::move(bundleName)), Url(std::move(url)), Hash(std::move(hash)) {}

  std::string BundleName;
  std::string Url;                               // Or the path, if the bundle is on the device.
  std::optional<std::string> Hash;               // Unset for the manifest and for bundles that were already loaded.
  std::shared_ptr<const Engine::HttpCall> Call;  // The running download. Null if the request is finished.
  std::shared_ptr<AssetBundle> Bundle;           // Null unless the request has succeeded.
  // Copied from the call when the download finishes. Callers use it to stop waiting for the server
  // when they request further bundles.
  bool HasTimedOut = false;

  // The progress at the last change, and the time of that change. The time starts when the request
  // is created, so a download that never receives anything also counts as stalled.
  float LastProgress = 0;
  double LastProgressTime = Engine::Time.UnscaledNow;
  // Never reset, even if the download continues later. A stalled request keeps running and can
  // still succeed.
  bool IsStalled = false;

  // Opens the bundle. Throws an Error if its archive is damaged.
  void Open(std::string archive) {
    // Compare the checksum before opening the archive, so that a damaged file never becomes a
    // bundle.
    if (Hash && MD5::Md5Sum(archive) != *Hash)
      throw Error("the file is damaged, because its MD5 checksum isn't " + *Hash);
    Bundle = std::make_shared<AssetBundle>(std::move(archive), BundleName);
  }

  // Runs a step of the request. If the step throws, logs the error and marks the request as failed.
  template <class Step>
  void Try(const Step& step) {
    try {
      step();
    } catch (const std::exception& error) {
      // The bundle may already be open when a later step fails, such as writing it to the disk.
      // Callers judge success by this pointer alone, so it must be cleared.
      Bundle = nullptr;
      Log().Error(fmt::format("Can't load the asset bundle {}: {}", Url, error.what()));
    }
  }
};

// Looks for the bundle among the loaded ones first, then on the device, then in the download
// cache, and finally on the server. The result is never null. Unless a download is running, the
// request is already finished when it is returned, and its Bundle tells whether it succeeded.
std::shared_ptr<AssetBundleManager::Request> AssetBundleManager::RequestBundle(const std::string& name,
                                                                               bool onlyIfCached) {
  if (const std::shared_ptr<AssetBundle>* loaded = loadedBundles.Find(name)) {
    auto request = std::make_shared<Request>(name, /*url*/ "", /*hash*/ std::nullopt);
    request->Bundle = *loaded;
    return request;
  }
  std::optional<AssetBundleResult> found = ExistsAssetBundle(name, /*assetBundleOnly*/ true);
  if (found && !found->Local) return RequestRemoteBundle(name, onlyIfCached);
  std::string hash = found ? found->Manifest->GetAssetBundleHash(name) : "";
  auto request = std::make_shared<Request>(name, LocalUrl + "/" + name, hash);
  request->Try([&] { request->Open(Engine::World::Current().Assets.Read(request->Url, "")); });
  return request;
}

// Needs the remote manifest, because the hash of the bundle determines its path in the cache. A
// new version has another hash and therefore never picks up the old file.
std::shared_ptr<AssetBundleManager::Request> AssetBundleManager::RequestRemoteBundle(const std::string& name,
                                                                                     bool onlyIfCached) {
  std::string hash = remote.Manifest->GetAssetBundleHash(name);
  auto request = std::make_shared<Request>(name, CachePath(hash), hash);
  std::optional<std::string> archive = folder->Read(request->Url);
  if (archive) {
    request->Try([&] { request->Open(std::move(*archive)); });
    if (!request->Bundle) folder->Delete(request->Url);  // Otherwise, it would count as downloaded.
  }
  // With onlyIfCached, a missing or damaged file gives a finished request without a bundle, which
  // callers treat as a failure.
  return request->Bundle || onlyIfCached ? request : StartDownload(name, hash);
}

std::shared_ptr<AssetBundleManager::Request> AssetBundleManager::StartDownload(const std::string& name,
                                                                               std::optional<std::string> hash) {
  std::string url = fmt::format("{}/{}/{}/{}", RemoteUrl, AssetBundleCode, PlatformFolder, name);
  // A stalled download isn't shared, so a new attempt can run beside it.
  auto running = std::ranges::find_if(
      requests, [&](const auto& other) { return other->Call && !other->IsStalled && other->Url == url; });
  if (running != requests.end()) return *running;
  auto request = std::make_shared<Request>(name, url, std::move(hash));
  // If there isn't enough space or the call can't be started, the request never enters the list.
  // Its Call stays null, so the caller sees it as finished and failed.
  request->Try([&] {
    // The manifest has no hash and is never written to the disk, so it needs no space. A negative
    // size must become 0, because converting it to an unsigned number would give a huge one.
    if (request->Hash) ExpectDiskSpace(uintmax_t(std::max<int64_t>(SizeOf(name), 0)));
    request->Call = http->Start({.Url = url, .IsIdempotent = true, .MinBytesPerSecond = MinBytesPerSecond});
    requests.push_back(request);
  });
  return request;
}

void AssetBundleManager::ExpectDiskSpace(uintmax_t bundleSize) const {
  // For example, a bundle of 30 MB needs 130 MB of free space.
  uintmax_t freeBytes = folder->FreeBytes(), neededBytes = bundleSize + ReservedDiskSpace;
  if (freeBytes < neededBytes)
    throw Error(fmt::format("the disk has only {} MB of free space, but the download needs {} MB", freeBytes >> 20,
                            neededBytes >> 20));
}

// Returns 0 if the size is unknown. Progress in bytes then ignores this bundle.
int64_t AssetBundleManager::SizeOf(std::string_view bundleName) const {
  const Ab::AssetBundleExternalInfo* info = remote.Infos.Find(Extensions::ToLower(bundleName));
  return info ? info->Size : 0;
}

void AssetBundleManager::FinishDownload(Request& request) {
  // Waiting coroutines take a null Call as the sign that the request is finished, so clear it even
  // if a step below fails. The local pointer keeps the response alive until then.
  std::shared_ptr<const Engine::HttpCall> call = std::exchange(request.Call, nullptr);
  request.HasTimedOut = call->HasTimedOut;
  request.Try([&] {
    if (!call->Error.empty()) throw Error(call->Error);
    request.Open(call->Body);
    // The manifest isn't cached, so each DownloadManifest asks the server for it.
    if (!request.Hash) return;
    ExpectDiskSpace(call->Body.size());  // Check again: the announced size may have been missing or wrong.
    // RequestRemoteBundle looks for the file under this same path.
    folder->WriteSynced(CachePath(*request.Hash), call->Body);
  });
}

void AssetBundleManager::Frame() {
  std::vector<std::shared_ptr<Request>> running = requests;  // A copy, because TimeOut can start and stop downloads.
  for (const std::shared_ptr<Request>& request : running) {
    // A TimeOut handler may have stopped the downloads earlier in this loop, which leaves requests
    // without a call in the copy.
    if (!request->Call) continue;
    if (request->Call->IsDone) {
      FinishDownload(*request);
    } else if (request->Call->Progress != request->LastProgress) {
      request->LastProgress = request->Call->Progress;
      request->LastProgressTime = Engine::Time.UnscaledNow;
    } else if (!request->IsStalled && Engine::Time.UnscaledNow - request->LastProgressTime > StallSeconds) {
      request->IsStalled = true;  // From now on, the same URL can be requested again.
      if (TimeOut) TimeOut(request->Url);
    }
  }
  // Coroutines that wait for a finished request hold their own pointer to it, so they can still
  // read its result.
  std::erase_if(requests, [](const auto& request) { return !request->Call; });
}

Coroutine AssetBundleManager::DownloadManifest(SuccessCallback onFinished, ErrorCallback onFailed) {
  // StopAllDownloads also sets Call to null, which looks like a finished request. Comparing the
  // counter before and after the wait tells the two apart. After a stop, neither callback is
  // called.
  int initialStopCount = stopCount;
  std::shared_ptr<Request> request = StartDownload(PlatformFolder, /*hash*/ std::nullopt);
  while (request->Call) co_await Engine::NextFrame();
  if (stopCount != initialStopCount) co_return;
  // An archive can be intact and still contain no usable manifest. Try then clears the bundle, so
  // that the code below reports a failure.
  if (request->Bundle) request->Try([&] { remote.SetManifest(*request->Bundle); });
  if (request->Bundle) {
    // Must follow SetManifest, because it keeps just the files that the new manifest lists.
    DeleteOutdatedBundles();
    PrintAssetBundles();
    if (onFinished) onFinished();
  } else if (onFailed) {
    onFailed(PlatformFolder);
  }
}

// Deletes all downloaded files that the manifest no longer lists, such as old versions of bundles.
void AssetBundleManager::DeleteOutdatedBundles() {
  std::set<std::string> currentFiles;
  for (const std::string& name : remote.BundleNames) currentFiles.insert(remote.Manifest->GetAssetBundleHash(name));
  std::error_code error;  // Ignored, because the next call to DownloadManifest tries again.
  for (const fs::directory_entry& file : fs::directory_iterator(folder->PathOf(CacheFolder), error)) {
    if (!currentFiles.contains(file.path().filename())) fs::remove(file, error);
  }
}

// Fetches all bundles that need an update, checking on them once per frame. At least one download
// is started whenever none is running, even if parallelDownloads is 0. Failures don't end the
// loop: onFailed gets the failed names first, and then onFinished gets the updated ones, even if
// there are none. After StopAllDownloads, neither is called.
Coroutine AssetBundleManager::DownloadAllAssetBundles(NamesCallback onFinished, NamesCallback onFailed,
                                                      AllProgressCallback onProgress, int parallelDownloads) {
  if (!remote.Manifest) {
    Log().Error("Can't download asset bundles before DownloadManifest has succeeded");
    if (onFailed) onFailed({});
    co_return;
  }
  struct Download {
    int64_t Size = 0;
    std::shared_ptr<AssetBundleManager::Request> Request;
    float ReportedProgress = 0;
    // The part of this bundle that is already included in the total.
    int64_t ReceivedBytes = 0;
  };
  std::vector<std::string> names = GetAssetBundlesForUpdate();
  DownloadAllABProgress progress;
  progress.TotalABCount = int(names.size());
  for (const std::string& name : names) progress.TotalBytesToDowload += SizeOf(name);

  std::vector<Download> running;
  std::vector<std::string> updated, failed;
  size_t startedCount = 0;
  int64_t receivedBytes = 0;  // The total for all bundles. Failed downloads count as complete.
  bool hasTimedOut = false;
  int initialStopCount = stopCount;
  while (progress.CurrentABIndex < progress.TotalABCount && stopCount == initialStopCount) {
    // After a timeout, let all remaining bundles fail immediately. Otherwise, the player would have to wait for each of
    // them to time out.
    while (startedCount < names.size() && (running.empty() || int(running.size()) < parallelDownloads || hasTimedOut)) {
      const std::string& name = names[startedCount++];
      running.push_back({SizeOf(name), RequestRemoteBundle(name, /*onlyIfCached*/ hasTimedOut)});
    }
    co_await Engine::NextFrame();
    for (Download& download : running) {
      if (!download.Request->Call) {
        hasTimedOut |= download.Request->HasTimedOut;
        (download.Request->Bundle ? updated : failed).push_back(download.Request->BundleName);
        // Adds the rest of the bundle: if 400 of 1000 bytes were counted so far, this adds 600. It
        // also corrects the total for downloads that failed or were found in the cache.
        receivedBytes += download.Size - download.ReceivedBytes;
        progress.CurrentABIndex++;
      } else if (float newProgress = download.Request->Call->Progress; newProgress != download.ReportedProgress) {
        progress.ABName = download.Request->Url;
        progress.LastABProgress = std::exchange(download.ReportedProgress, newProgress);
        progress.ABProgress = newProgress;
        progress.CurrentABBytes = download.Size;
        // Only the difference is added to the total. If a bundle of 1000 bytes goes from 25% to
        // 40%, newBytes is 400 and the total grows by 150.
        auto newBytes = int64_t(double(newProgress) * double(download.Size));
        receivedBytes += newBytes - std::exchange(download.ReceivedBytes, newBytes);
        // Leaves out this bundle's own bytes, which ABProgress and CurrentABBytes describe.
        progress.BytesDownloaded = receivedBytes - newBytes;
        if (onProgress) onProgress(progress);
      }
    }
    // Erase after the loop, because erasing inside it would invalidate the iteration.
    std::erase_if(running, [](const Download& download) { return !download.Request->Call; });
  }
  if (stopCount != initialStopCount) co_return;
  if (!failed.empty() && onFailed) onFailed(failed);
  if (onFinished) onFinished(updated);
}

// The name and the callbacks are passed by value, because the coroutine can outlive this call.
void AssetBundleManager::LoadBundle(std::string name, BundleCallback onFinished, ErrorCallback onFailed,
                                    ProgressCallback onProgress, bool onlyIfCached) {
  Engine::Run(this, LoadBundleCoroutine(std::move(name), std::move(onFinished), std::move(onFailed),
                                        std::move(onProgress), onlyIfCached));
}

Coroutine AssetBundleManager::LoadBundleCoroutine(std::string name, BundleCallback onFinished, ErrorCallback onFailed,
                                                  ProgressCallback onProgress, bool onlyIfCached) {
  std::optional<AssetBundleResult> found = ExistsAssetBundle(name);
  std::string error;
  if (!found) error = "Asset bundle with name " + name + " doesn't exist";
  else if (onlyIfCached && !found->Local && !found->Cached)
    error = "Asset bundle with name " + name + " is not present in ab cache-> try localy";
  if (!error.empty()) {
    if (onFailed) onFailed(error);
    co_return;
  }

  // The dependencies come first and the requested bundle last, so after the loop `bundle` is the
  // requested one, or null if it couldn't be loaded.
  std::vector<std::string> neededBundles = found->Manifest->GetAllDependencies(found->BundleName);
  neededBundles.push_back(found->BundleName);
  int initialStopCount = stopCount;
  std::shared_ptr<AssetBundle> bundle;
  for (const std::string& neededBundle : neededBundles) {
    std::shared_ptr<Request> request = RequestBundle(neededBundle, onlyIfCached);
    float reportedProgress = 0;
    while (request->Call) {
      bool isNew = request->Call->Progress != reportedProgress;
      reportedProgress = request->Call->Progress;
      // Progress is reported for the requested bundle, but not for its dependencies.
      if (isNew && onProgress && neededBundle == found->BundleName) onProgress(request->Url, reportedProgress);
      co_await Engine::NextFrame();
    }
    if (stopCount != initialStopCount) co_return;
    onlyIfCached |= request->HasTimedOut;  // After a timeout, don't wait for the server again.
    // If a dependency can't be loaded, the error is only logged, because the other assets can still be used.
    bundle = request->Bundle;
    if (!bundle) continue;
    // If this version was loaded before, the new instance adopts the existing cache of assets, so
    // that a bundle unloaded without allObjects returns the same objects when it is loaded again.
    // The hash in the key gives another version a cache of its own.
    loadedBundles.Set(neededBundle, bundle);
    if (request->Hash)  // Otherwise, the bundle was already loaded.
      bundle->Loaded = loadedAssets.try_emplace({neededBundle, *request->Hash}, bundle->Loaded).first->second;
  }
  if (bundle && onFinished) onFinished(bundle);
  if (!bundle && onFailed) onFailed(name);
}

// Also unloads the dependencies. Returns false if the bundle isn't loaded, which is harmless in
// the recursion.
bool AssetBundleManager::UnloadBundle(std::string name, bool allObjects) {
  const std::shared_ptr<AssetBundle>* bundle = loadedBundles.Find(name);
  if (!bundle) return false;
  (*bundle)->Unload(allObjects);
  // Remove the bundle before visiting its dependencies, so that a bundle reached twice ends the
  // recursion. The pointer from Find must not be used after this.
  loadedBundles.Remove(name);
  // Uses the local manifest only as long as there is no remote one.
  if (const AssetBundleManifest* manifest = (remote.Manifest ? remote : local).Manifest.get()) {
    for (const std::string& dependency : manifest->GetAllDependencies(name)) UnloadBundle(dependency, allObjects);
  }
  return true;
}

void AssetBundleManager::UnloadAllBundles(bool allObjects) {
  for (const auto& [name, bundle] : loadedBundles) bundle->Unload(allObjects);
  loadedBundles.Clear();
  if (!allObjects) return;
  // These caches include those of bundles that were unloaded earlier without allObjects, which the
  // first loop doesn't reach.
  for (const auto& [version, assets] : loadedAssets) assets->clear();
  loadedAssets.clear();
}

void AssetBundleManager::StopAllDownloads() {
  // Tells the waiting coroutines that their requests were stopped and didn't fail, so they end
  // without calling back.
  stopCount++;
  for (const std::shared_ptr<Request>& request : requests) request->Call = nullptr;  // Cancels the download.
  requests.clear();
}

bool AssetBundleManager::CleanBundleCache() {
  // Drop the loaded bundles too, because RequestBundle would otherwise keep returning them without
  // looking at the disk.
  UnloadAllBundles(/*allObjects*/ true);
  std::error_code error;
  // A folder that doesn't exist isn't an error, so cleaning an empty cache succeeds.
  fs::remove_all(folder->PathOf(CacheFolder), error);
  if (error) Log().Error("Can't delete the downloaded asset bundles: " + error.message());
  return !error;
}

}  // namespace Lib::Res::Ab
