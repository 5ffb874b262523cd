#pragma once

#include <cstdint>
#include <string>

namespace Lib::Res::Ab {

// The progress of AssetBundleManager::DownloadAllAssetBundles. All sizes are in bytes.
struct DownloadAllABProgress {
  std::string ABName;           // The URL of the current bundle: the one that has just made progress.
  float ABProgress = 0;         // Its progress, from 0 to 1.
  float LastABProgress = 0;     // Its previously reported progress.
  int64_t CurrentABBytes = 0;   // Its size.
  int CurrentABIndex = 0;       // The number of bundles that have been downloaded or have failed.
  int64_t BytesDownloaded = 0;  // Received so far, excluding the current bundle.
  int TotalABCount = 0;
  int64_t TotalBytesToDowload = 0;
};

}  // namespace Lib::Res::Ab
