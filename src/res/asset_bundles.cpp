#include "res/asset_bundles.h"

#include <fmt/format.h>

#include <algorithm>
#include <sstream>

#include "base/numbers.h"
#include "base/text.h"
#include "base/version.h"
#include "engine/system/http.h"
#include "res/resource_manager.h"

namespace Lib::Res::Ab {

using Engine::Coroutine;

// Each line lists the sets of asset bundles that one version of the game can use: "503-12,13".
std::string VersionCompatibility::Load(std::string_view text) {
  std::istringstream lines{std::string(text)};
  for (std::string line; std::getline(lines, line);) {
    size_t dash = line.find('-');
    std::optional<int> appCode = ParseInt(line.substr(0, dash));
    if (dash == line.npos || !appCode) return "couldn't parse app code from \"" + line + "\"";
    if (bundleCodes.Contains(*appCode)) return fmt::format("App Code included twice {}", *appCode);
    std::vector<int> codes;
    std::istringstream codeList(line.substr(dash + 1));
    for (std::string codeText; std::getline(codeList, codeText, ',');) {
      std::optional<int> code = ParseInt(codeText);
      if (!code) return "couldn't parse ab codes from \"" + line + "\"";
      codes.push_back(*code);
    }
    if (!codes.empty()) bundleCodes.Set(*appCode, codes);
  }
  return "";
}

int VersionCompatibility::GetAssetBundleCodeFor(int appCode) const {
  const std::vector<int>* codes = bundleCodes.Find(appCode);
  return codes ? std::ranges::max(*codes) : AssetBundleManager::NoBundleCode;
}

Coroutine AssetBundleManager::DownloadText(std::string path, std::string operation,
                                           std::function<void(const std::string& text)> onDownloaded,
                                           ErrorCallback onFailed) {
  std::string url = RemoteUrl + path;
  auto request = ResourceManager::Current()->Http->Start({.Url = url});
  co_await Engine::Until([&] { return request->IsDone; });
  if (request->Error.empty()) onDownloaded(request->Body);
  else onFailed(fmt::format("AssetBundleManager.{}() from + {} {}", operation, url, request->Error));
}

Coroutine AssetBundleManager::DownloadAssetBundleVersionsList(SuccessCallback onFinish, ErrorCallback onFailed) {
  return DownloadText(
      "/VersionCompatibility.txt", "DownloadAssetBundleVersionsList",
      [=, this](const std::string& text) {
        VersionCompatibility versions;
        versions.Load(text);  // Ignore errors: the lines before the first invalid one can still be used.
        AssetBundleCode = versions.GetAssetBundleCodeFor(Version_Platform::BundleCode());
        if (AssetBundleCode == NoBundleCode)
          onFailed(fmt::format("No compatible assetBundle found for appCode {}", Version_Platform::BundleCode()));
        else if (onFinish) onFinish();
      },
      onFailed);
}

Coroutine AssetBundleManager::DownloadExternalInfo(SuccessCallback onFinished, ErrorCallback onFailed) {
  return DownloadText(
      fmt::format("/{}/Android/externalabinfo.json", AssetBundleCode), "DownloadExternalInfo",
      [=, this](const std::string& text) {
        Json infoByName = Json::Parse(text, "externalabinfo.json");
        decltype(AssetBundleExternalInfo) bundles;
        for (auto [name, info] : infoByName)
          bundles.Set(Extensions::ToLower(name), ReadRecord<Ab::AssetBundleExternalInfo>(info));
        AssetBundleExternalInfo = std::move(bundles);
        if (onFinished) onFinished();
      },
      onFailed);
}

}  // namespace Lib::Res::Ab
