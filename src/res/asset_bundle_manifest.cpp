/*
 * Reads the JSON list of asset bundles into `bundles` and answers questions about names, hashes
 * and dependencies. The constructor and GetAllDependencies share one depth-first walk. The
 * constructor runs it over every bundle, so that a missing or circular dependency is reported at
 * loading.
 */
#include "res/asset_bundle_manifest.h"

#include <algorithm>
#include <filesystem>

namespace Lib::Res::Ab {

namespace {

// Names become parts of file paths, so "ui/icons" passes, but "", "/ui" and "../ui" throw.
void CheckName(const std::string& name) {
  std::filesystem::path path(name);
  bool isPlain = !name.empty() && path.is_relative() &&
                 std::ranges::none_of(path, [](const auto& part) { return part == "." || part == ".."; });
  if (!isPlain) throw Error("\"" + name + "\" isn't a valid name for an asset bundle");
}

// Hashes serve as file names in the cache and are compared as plain strings, so uppercase digits
// are refused.
void CheckHash(const std::string& hash) {
  bool isValid = hash.size() == 32 && hash.find_first_not_of("0123456789abcdef") == hash.npos;
  if (!isValid) throw Error("\"" + hash + "\" isn't an MD5 checksum of 32 lowercase hex digits");
}

}  // namespace

AssetBundleManifest::AssetBundleManifest(JsonView json) {
  if (json.IsNull()) throw Error("the manifest of the asset bundles only contains null");
  TypeOf<decltype(bundles)>().Read(&bundles, json, {});
  // Shared by all walks, so that each bundle is expanded only once. The resulting order isn't used
  // here.
  FinishedByName isFinished;
  std::vector<std::string> order;
  for (const auto& [name, bundle] : bundles) {
    CheckName(name);
    CheckHash(bundle.Hash);
    if (!isFinished.contains(name)) AppendWithDependencies(name, isFinished, order);
  }
}

std::vector<std::string> AssetBundleManifest::GetAllAssetBundles() const {
  std::vector<std::string> names;
  for (const auto& [name, bundle] : bundles) names.push_back(name);
  return names;
}

std::vector<std::string> AssetBundleManifest::GetAllDependencies(std::string_view name) const {
  std::vector<std::string> order;
  if (!bundles.Contains(name)) return order;
  FinishedByName isFinished;
  AppendWithDependencies(name, isFinished, order);
  order.pop_back();  // Remove the bundle itself.
  return order;
}

std::string AssetBundleManifest::GetAssetBundleHash(std::string_view name) const {
  const Bundle* bundle = bundles.Find(name);
  return bundle ? bundle->Hash : "";
}

// In `isFinished`, false means that a bundle is still in the path, and true that it is in `order`.
// If A needs B and C, and B needs C, the order becomes C, B, A. The map's keys point into
// `bundles` or at the caller's name.
void AssetBundleManifest::AppendWithDependencies(std::string_view name, FinishedByName& isFinished,
                                                 std::vector<std::string>& order) const {
  struct Step {
    std::string_view Name;
    size_t NextDependency = 0;
  };
  std::vector<Step> path = {{name}};  // Each bundle in the path depends on the next one.
  isFinished[name] = false;
  while (!path.empty()) {
    Step& step = path.back();
    const std::vector<std::string>& dependencies = bundles[step.Name].Dependencies;
    if (step.NextDependency == dependencies.size()) {
      isFinished[step.Name] = true;
      order.emplace_back(step.Name);
      path.pop_back();
      continue;
    }
    const std::string& dependency = dependencies[step.NextDependency++];
    if (!bundles.Contains(dependency))
      throw Error("The asset bundle \"" + std::string(step.Name) + "\" needs \"" + dependency +
                  "\", which doesn't exist");
    auto [known, isNew] = isFinished.try_emplace(dependency, false);
    // An unfinished bundle is still in the path, so meeting it again closes a circle. This also
    // catches a bundle that lists itself.
    if (isNew) path.push_back({dependency});
    else if (!known->second)
      throw Error("The asset bundles \"" + std::string(step.Name) + "\" and \"" + dependency + "\" need each other");
  }
}

}  // namespace Lib::Res::Ab
