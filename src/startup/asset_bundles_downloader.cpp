#include "startup/asset_bundles_downloader.h"

#include <memory>
#include <optional>

#include "base/if_alive.h"
#include "base/logging.h"
#include "progress/download_groups.h"
#include "res/localizator.h"
#include "res/text_manager.h"
#include "ui/game.h"
#include "ui/level_loading_visual.h"
#include "ui/text_ext.h"
#include "ui_common/ui_message_box.h"

namespace App {

using Engine::Coroutine;
using Lib::Res::Ab::AssetBundleManager;

void AssetBundlesDownloader::Init() {
  Ref<AssetBundleManager> bundles = Get<AssetBundleManager>();
  bundles->DownloadGroupResolver = std::make_shared<App::DownloadGroupResolver>(bundles);
}

Coroutine AssetBundlesDownloader::Download() {
  co_await StartAssetBundleDownload(Ui::LevelLoadingVisual::OnDownloadProgress);
  Ui::LevelLoadingVisual::OnDownloadFinished();
  // Only now does the game know which bundles are on the device. If the player's language is only in a bundle, the game
  // may have started in English.
  const Lib::Ui::UiContext& context = Game();
  std::string language = context.Localizator->Language();
  bool isLoaded = context.TextManager->Load(language);
  context.TextManager->RefreshAvailableLocalizations();  // After Load, which deletes the language if it is damaged.
  if (isLoaded) context.Localizator->RefreshTexts(language);
}

Coroutine AssetBundlesDownloader::StartAssetBundleDownload(ProgressCallback) { co_return; }

Coroutine AssetBundlesDownloader::DownloadAssetBundles(NamesCallback onFinished, NamesCallback onFailed,
                                                       ProgressCallback onProgress, int parallelDownloads) {
  using Names = std::vector<std::string>;
  struct Result {
    std::optional<Names> Updated;  // Unset if the download was stopped.
    Names Failed;
  };
  // Shared, because the download continues if only this coroutine is stopped.
  auto result = std::make_shared<Result>();
  NamesCallback keepUpdated = [result](const Names& names) { result->Updated = names; };
  NamesCallback keepFailed = [result](const Names& names) { result->Failed = names; };
  co_await Get<AssetBundleManager>()->DownloadAllAssetBundles(keepUpdated, keepFailed, onProgress, parallelDownloads);
  if (!result->Updated) co_return;
  if (!result->Failed.empty()) {
    if (onFailed) onFailed(result->Failed);
    co_return;
  }
  if (!result->Updated->empty()) {
    for (size_t i = 0; i < Updatables.size(); i++) co_await Updatables[i]();
  }
  if (onFinished) onFinished(*result->Updated);
}

void AssetBundlesDownloader::AskForDownloadRestart(const std::string& reason) {
  Dbg::Logging::Get("assetBundleManager").Error("Can't download asset bundles: " + reason);
  canStartDownloading = false;
  Ui::UiMessageBox::OpenMessage("", Lib::Ui::Translate("STR_AB_DOWNLOAD_ERROR"),
                                IfAlive(this, [this] { canStartDownloading = true; }), /*closeImmediately*/ true,
                                /*errorCode*/ -1, "STR_RETRY");
}

}  // namespace App
