#pragma once

#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "base/dictionary.h"
#include "base/fields.h"

namespace Lib::Res::Ab {

// Lists the asset bundles that belong together, with the hash of each bundle and the other bundles that it needs.
class AssetBundleManifest {
public:
  struct Bundle {
    std::string Hash;                       // The MD5 checksum of the archive.
    std::vector<std::string> Dependencies;  // Indirect dependencies can be left out.
    FIELDS(Required(Hash), Dependencies)
  };

  // Throws an Error if a name or hash isn't valid, if a dependency is missing, or if there is a circular one.
  explicit AssetBundleManifest(JsonView json);

  std::vector<std::string> GetAllAssetBundles() const;
  // Returns everything that the bundle needs, directly or indirectly. Each bundle comes after those that it needs.
  std::vector<std::string> GetAllDependencies(std::string_view name) const;
  std::string GetAssetBundleHash(std::string_view name) const;  // Empty if there is no such bundle.

private:
  using FinishedByName = std::unordered_map<std::string_view, bool>;
  // Appends everything that the bundle needs to `order`, and then the bundle itself. Leaves out bundles that are already
  // in `isFinished`. Iterative, because a very long chain of dependencies would exhaust the stack in a recursion.
  void AppendWithDependencies(std::string_view name, FinishedByName& isFinished, std::vector<std::string>& order) const;

  DbDictionary<std::string, Bundle> bundles;
};

}  // namespace Lib::Res::Ab
