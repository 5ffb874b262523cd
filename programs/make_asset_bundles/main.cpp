// Creates asset bundles for the server. See docs/how_to.md.

#include <cstdio>
#include <filesystem>
#include <string>

#include "base/fields.h"
#include "base/files.h"
#include "res/asset_bundle_builder.h"

namespace {

constexpr const char* help = R"(Usage: make_asset_bundles LIST.json CONTENT TARGET

Creates asset bundles, their manifest and externalabinfo.json in the folder TARGET. LIST.json defines the bundles. CONTENT
is the folder with their files. Example:

  build/make_asset_bundles bundles.json build/content bundles/12/Android

with this bundles.json, where everything except "Files" is optional:

  {"sounds/buttons": {"Files": ["Audio/Sfx/ButtonOn.ogg", "Audio/Sfx/ButtonOff.ogg"], "Dependencies": ["common"],
                      "DownloadGroup": 1, "BuiltIn": false},
   "common": {"Files": ["Icon.png"]}}
)";

// The values of the list, keyed by bundle name. An entry without "Files" is rejected, while the
// other fields keep the defaults given here.
struct BundleEntry {
  std::vector<std::string> Files;
  std::vector<std::string> Dependencies;
  int DownloadGroup = 0;
  bool BuiltIn = false;
  FIELDS(Required(Files), Dependencies, DownloadGroup, BuiltIn)
};

void MakeBundles(const std::string& list, const std::string& content, const std::string& target) {
  Lib::DbDictionary<std::string, BundleEntry> entries;
  Json json = Json::Parse(IOUtils::LoadText(list), list);
  // A misspelled key such as "Dependencys" becomes an error here. Otherwise the bundle would be
  // built without its dependencies and nobody would notice.
  TypeOf<decltype(entries)>().Read(&entries, json, {.ShouldRejectUnknown = true});
  if (entries.Empty()) throw Error(list + " defines no asset bundles");
  Lib::DbDictionary<std::string, Lib::Res::Ab::AssetBundleSource> sources;
  for (const auto& [name, entry] : entries) {
    // The empty braces stand for the bundle's files, which the next line fills in through the
    // returned reference.
    auto& source = sources.Set(name, {{}, entry.Dependencies, entry.DownloadGroup, entry.BuiltIn});
    // The path from the list is also the key within the bundle, without `content`: "Icon.png" is
    // loaded from build/content/Icon.png but stored as "Icon.png".
    for (const std::string& file : entry.Files) source.Files[file] = IOUtils::LoadText(content + "/" + file);
  }
  for (const auto& [name, bytes] : Lib::Res::Ab::BuildAssetBundles(sources)) {
    // If a name contains slashes, like "sounds/buttons", its folder lies below `target` and has to
    // exist before the file is saved.
    std::filesystem::path path = std::filesystem::path(target) / name;
    IOUtils::CreateFolder(path.parent_path());
    IOUtils::Save(bytes, path);
  }
}

}  // namespace

int main(int argumentCount, char** arguments) {
  bool isHelp = argumentCount == 2 && std::string(arguments[1]) == "--help";
  // The program's own name counts as well, so three arguments make 4. Wrong usage returns 2, and a
  // failed build returns 1.
  if (argumentCount != 4) {
    std::fputs(help, isHelp ? stdout : stderr);
    return isHelp ? 0 : 2;
  }
  try {
    MakeBundles(arguments[1], arguments[2], arguments[3]);
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
  }
}
