#pragma once

#include <string>

#include "res/asset_bundles.h"

namespace App {

namespace Net {
class Session;
}

// Allows the asset bundles of group 0 from the start, and those of group 1 as soon as the player has finished the first
// tutorial and has won the mission Globals::AssetBundlesCheck. Bundles without information belong to group 0.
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

// Only allows the group that DownloadGroupResolver will allow next, to download its bundles in advance.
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

// Waits until the player has won a mission.
class AssetBundleConditionFinishedMissions final : public IAssetBundlesCondition {
public:
  explicit AssetBundleConditionFinishedMissions(std::string missionId) : missionId(std::move(missionId)) {}
  bool CanContactAssetServer(const Net::Session& session) const override;

private:
  std::string missionId;
};

}  // namespace App
