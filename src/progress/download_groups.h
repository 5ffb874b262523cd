#pragma once

#include <string>

#include "res/asset_bundles.h"

namespace App {

namespace Net {
class Session;
}

// Allows the asset bundles in group 0 to be downloaded from the start, and those in group 1 once the player has
// finished the first tutorial and won the mission Globals::AssetBundlesCheck. Unknown bundles belong to group 0.
class DownloadGroupResolver : public Lib::Res::Ab::IDownloadGroupResolver {
public:
  explicit DownloadGroupResolver(Ref<Lib::Res::Ab::AssetBundleManager> bundles) : bundles(bundles) {}
  bool CanBeDownloaded(const std::string& bundleName) const override { return GroupOf(bundleName) <= ActiveGroup(); }
  int ActiveGroup() const override;

protected:
  int GroupOf(const std::string& bundleName) const;

private:
  Ref<Lib::Res::Ab::AssetBundleManager> bundles;
};

// Allows only the group that DownloadGroupResolver will allow next, so that its bundles can be downloaded in advance.
class DownloadGroupResolver_NextGroup final : public DownloadGroupResolver {
public:
  using DownloadGroupResolver::DownloadGroupResolver;
  bool CanBeDownloaded(const std::string& bundleName) const override {
    return GroupOf(bundleName) == ActiveGroup() + 1;
  }
};

// Allows all bundles.
class DownloadGroupResolver_AllAtOnce final : public Lib::Res::Ab::IDownloadGroupResolver {
public:
  bool CanBeDownloaded(const std::string&) const override { return true; }
  int ActiveGroup() const override { return 999; }
};

// Decides whether the game may ask the server for asset bundles at all.
class IAssetBundlesCondition {
public:
  virtual ~IAssetBundlesCondition() = default;
  virtual bool CanContactAssetServer(const Net::Session& session) const = 0;
};

// Allows requests for asset bundles once the player has won a certain mission.
class AssetBundleConditionFinishedMissions final : public IAssetBundlesCondition {
public:
  explicit AssetBundleConditionFinishedMissions(std::string missionId) : missionId(std::move(missionId)) {}
  bool CanContactAssetServer(const Net::Session& session) const override;

private:
  std::string missionId;
};

}  // namespace App
