#include "res/asset_bundle_builder.h"

#include <fmt/format.h>
#include <zip.h>

#include <memory>

#include "base/digest.h"
#include "engine/system/http.h"
#include "res/asset_bundles.h"

namespace Lib::Res::Ab {

namespace {

constexpr zip_uint16_t FileDate = (1 << 5) + 1;  // 1 January 1980, the earliest date that ZIP archives can store.

// Writes `files` to `target` as a ZIP archive. Returns false on failure.
bool WriteArchive(zip_source_t* target, const std::map<std::string, std::string>& files) {
  std::unique_ptr<zip_t, void (*)(zip_t*)> archive(zip_open_from_source(target, ZIP_TRUNCATE, nullptr), zip_discard);
  if (!archive) return false;
  zip_source_keep(target);  // Otherwise, closing the archive would free it.
  for (const auto& [path, content] : files) {
    zip_source_t* source = zip_source_buffer(archive.get(), content.data(), content.size(), /*freep*/ 0);
    zip_int64_t index = zip_file_add(archive.get(), path.c_str(), source, ZIP_FL_ENC_UTF_8);
    if (index < 0) zip_source_free(source);
    // Use a fixed date, because the current time would change the archive's hash with each build.
    if (index < 0 || zip_file_set_dostime(archive.get(), zip_uint64_t(index), 0, FileDate, 0) != 0) return false;
  }
  if (zip_close(archive.get()) != 0) return false;
  archive.release();  // NOLINT: zip_close has freed it.
  return true;
}

std::string CreateArchive(const std::map<std::string, std::string>& files) {
  std::unique_ptr<zip_source_t, void (*)(zip_source_t*)> target(zip_source_buffer_create(nullptr, 0, 0, nullptr),
                                                                zip_source_free);
  zip_stat_t info;
  bool isWritten = target && WriteArchive(target.get(), files) && zip_source_open(target.get()) == 0 &&
                   zip_source_stat(target.get(), &info) == 0;
  std::string bytes(isWritten ? info.size : 0, '\0');
  if (!isWritten || zip_source_read(target.get(), bytes.data(), bytes.size()) != zip_int64_t(bytes.size()))
    throw Error("Can't create a ZIP archive");
  zip_source_close(target.get());
  return bytes;
}

// Throws an Error if the bundle is empty, has the same name as another file in the set, or contains a file that is too
// large for the game to unpack.
void CheckSource(const std::string& name, const AssetBundleSource& source) {
  if (name == AssetBundleManager::PlatformFolder || name == AssetBundleManager::ExternalInfoFile)
    throw Error("An asset bundle can't be named \"" + name +
                "\", because each set contains another file with this name");
  if (source.Files.empty()) throw Error("The asset bundle \"" + name + "\" contains no files");
  for (const auto& [path, content] : source.Files) {
    if (content.size() > AssetBundle::MaxAssetSize)
      throw Error(fmt::format("{} is too large for the asset bundle \"{}\": the game rejects files of more than {} MB",
                              path, name, AssetBundle::MaxAssetSize >> 20));
  }
}

}  // namespace

std::map<std::string, std::string> BuildAssetBundles(
    const Lib::DbDictionary<std::string, AssetBundleSource>& sourceByName) {
  std::map<std::string, std::string> set;
  Json manifest = Json::Object(), infos = Json::Object();
  for (const auto& [name, source] : sourceByName) {
    CheckSource(name, source);
    const std::string& archive = set[name] = CreateArchive(source.Files);
    if (archive.size() > Engine::HttpClient::MaxBodySize)
      throw Error(fmt::format("The asset bundle \"{}\" is too large: the game can't download more than {} MB", name,
                              Engine::HttpClient::MaxBodySize >> 20));
    AssetBundleManifest::Bundle entry{.Hash = MD5::Md5Sum(archive), .Dependencies = source.Dependencies};
    manifest.Set(name, WriteRecord(entry));
    AssetBundleExternalInfo info{
        .Size = int64_t(archive.size()), .DownloadGroup = source.DownloadGroup, .BuiltIn = source.BuiltIn};
    for (const auto& [path, content] : source.Files) info.Assets.push_back(path);
    infos.Set(name, WriteRecord(info));
  }
  AssetBundleManifest check(manifest);  // Throws if the game would reject the manifest.
  set[AssetBundleManager::PlatformFolder] =
      CreateArchive({{std::string(AssetBundleManager::ManifestAsset) + ".json", manifest.Write()}});
  set[AssetBundleManager::ExternalInfoFile] = infos.Write();
  return set;
}

}  // namespace Lib::Res::Ab
