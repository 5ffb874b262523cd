#pragma once

#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "base/dictionary.h"
#include "base/fields.h"

namespace Lib::Res::Ab {

// Lists a set of asset bundles, with the hash and the dependencies of each bundle.
class AssetBundleManifest {
public:
  struct Bundle {
    std::string Hash;                       // The MD5 checksum of the archive.
    std::vector<std::string> Dependencies;  // Indirect dependencies can be left out.
    FIELDS(Required(Hash), Dependencies)
  };

  // Throws an Error if a name or hash is invalid, or if a dependency is missing or circular.
  explicit AssetBundleManifest(JsonView json);

  std::vector<std::string> GetAllAssetBundles() const;
  // Returns all direct and indirect dependencies of the bundle. Each one comes after its own dependencies.
  std::vector<std::string> GetAllDependencies(std::string_view name) const;
  std::string GetAssetBundleHash(std::string_view name) const;  // Empty if there is no such bundle.

private:
  using FinishedByName = std::unordered_map<std::string_view, bool>;
  // Appends the bundle's dependencies to `order`, and then the bundle itself. Skips dependencies that are already
  // finished. Not recursive, because a very long chain of dependencies could overflow the stack.
  void AppendWithDependencies(std::string_view name, FinishedByName& isFinished, std::vector<std::string>& order) const;

  DbDictionary<std::string, Bundle> bundles;
};

}  // namespace Lib::Res::Ab
