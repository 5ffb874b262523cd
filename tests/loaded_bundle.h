#pragma once

#include <gtest/gtest.h>

#include <memory>
#include <string>

#include "engine/core/world.h"
#include "res/asset_bundle_builder.h"
#include "res/asset_bundles.h"
#include "res/resource_manager.h"

// Adds an asset bundle to those that come with the game, and loads it. The returned pointer expires when the game
// unloads the bundle.
inline std::weak_ptr<Lib::Res::Ab::AssetBundle> LoadNewBundle(const std::string& name) {
  using namespace Lib::Res::Ab;
  Lib::DbDictionary<std::string, AssetBundleSource> sources;
  sources.Set(name, {.Files = {{"Text.txt", name}}, .BuiltIn = true});
  Ref<AssetBundleManager> bundles = Lib::Res::ResourceManager::Current()->ABundles;
  for (const auto& [file, content] : BuildAssetBundles(sources)) {
    std::string packagedName = file == AssetBundleManager::PlatformFolder ? AssetBundleManager::ManifestAsset : file;
    Engine::World::Current().Assets.AddText(bundles->LocalUrl + "/" + packagedName, content);
  }
  bundles->InitAssetBundlesFromStreamingAssets();
  std::weak_ptr<AssetBundle> loaded;
  bundles->LoadBundle(name, [&](const std::shared_ptr<AssetBundle>& bundle) { loaded = bundle; }, /*onFailed*/ {});
  EXPECT_FALSE(loaded.expired());
  return loaded;
}
