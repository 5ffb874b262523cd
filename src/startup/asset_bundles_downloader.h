#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/core/component_class.h"
#include "engine/core/coroutine.h"
#include "res/asset_bundles.h"

namespace App {

// Downloads asset bundles while the player waits, and then refreshes everything that uses them. The root adds this
// component to the AssetBundleManager's object. To access it, call
// ResourceManager::Current()->ABundles->Get<AssetBundlesDownloader>().
class AssetBundlesDownloader final : public Engine::Component {
public:
  using NamesCallback = Lib::Res::Ab::AssetBundleManager::NamesCallback;
  using ProgressCallback = Lib::Res::Ab::AssetBundleManager::AllProgressCallback;

  // Callbacks that run one after the other when bundles have been updated, for example to reload the sounds.
  std::vector<std::function<Engine::Coroutine()>> Updatables;

  // Restricts all further downloads to bundles that the player already needs (see DownloadGroupResolver). Call this
  // once the player is signed in.
  void Init();

  // Runs StartAssetBundleDownload, and shows its progress on the loading screen. Then reloads the texts, because the
  // player's language may be in a bundle.
  Engine::Coroutine Download();
  // Called when the game starts, and by DownloadAssetsScene. Currently a no-op, because the game includes all assets.
  // docs/how_to.md explains how to change that.
  Engine::Coroutine StartAssetBundleDownload(ProgressCallback onProgress);

  // Downloads all bundles that may be downloaded now. If any of them fail, only calls `onFailed` with their names.
  // Otherwise, runs all Updatables if there were new bundles, and then calls `onFinished` with the new bundles' names.
  // If AssetBundleManager::StopAllDownloads interrupts the download, calls neither `onFinished` nor `onFailed`.
  Engine::Coroutine DownloadAssetBundles(NamesCallback onFinished, NamesCallback onFailed, ProgressCallback onProgress,
                                         int parallelDownloads = 1);
  // Tells the player that the download has failed. The reason is only logged. Once the player has confirmed the
  // message, CanStartDownloading returns true.
  void AskForDownloadRestart(const std::string& reason);
  bool CanStartDownloading() const { return canStartDownloading; }

private:
  bool canStartDownloading = false;
};

}  // namespace App
