/*
 * Opens a ZIP archive held in memory and unpacks single assets from it on demand. The constructor
 * lists the file paths once, lookups compare normalised names with that list, and Read unpacks the
 * path that was found. The list survives Unload, so an asset can still be found afterwards, but
 * then only the cache can supply it.
 */
#include "res/asset_bundle.h"

#include <fmt/format.h>
#include <zip.h>

#include "base/error.h"
#include "base/text.h"

namespace Lib::Res::Ab {

AssetBundle::AssetBundle(std::string archiveBytes, std::string name)
    : Name(std::move(name)), bytes(std::move(archiveBytes)), archive(nullptr, zip_discard) {
  zip_error_t error;
  zip_error_init(&error);
  // The library neither copies nor frees this buffer, so the bytes must stay unchanged for as long
  // as the archive is open.
  zip_source_t* source = zip_source_buffer_create(bytes.data(), bytes.size(), /*freep*/ 0, &error);
  if (source) archive.reset(zip_open_from_source(source, ZIP_RDONLY, &error));
  if (!archive) {
    // The archive takes ownership of the source only if opening succeeds.
    if (source) zip_source_free(source);
    std::string message = zip_error_strerror(&error);
    zip_error_fini(&error);
    throw Error(fmt::format("{} isn't a valid ZIP archive: {}", Name, message));
  }
  for (zip_int64_t i = 0; i < zip_get_num_entries(archive.get(), 0); i++) {
    const char* path = zip_get_name(archive.get(), zip_uint64_t(i), 0);
    if (path && !std::string_view(path).ends_with('/')) assetNames.emplace_back(path);  // Folders end with "/".
  }
}

std::string AssetBundle::SearchName(std::string_view path) {
  // Without a slash, rfind returns npos, and adding 1 wraps around to 0. Searching from the file
  // name on keeps dots in folder names: "a.b/Hero.png" becomes "a.b/hero".
  size_t fileNameStart = path.rfind('/') + 1;
  return Extensions::ToLower(path.substr(0, path.find('.', fileNameStart)));
}

std::string AssetBundle::FindPath(std::string_view assetName) const {
  std::string ending = "/" + Extensions::ToLower(assetName);
  for (const std::string& path : assetNames) {
    if (("/" + SearchName(path)).ends_with(ending)) return path;
  }
  return "";
}

std::string AssetBundle::Read(const std::string& path) const {
  zip_stat_t info;
  bool hasSize = zip_stat(archive.get(), path.c_str(), 0, &info) == 0 && (info.valid & ZIP_STAT_SIZE);
  // Check the size before allocating memory for the content.
  if (!hasSize || info.size > MaxAssetSize)
    throw Error(fmt::format("{}/{} is damaged or larger than {} MB", Name, path, MaxAssetSize >> 20));
  std::string content(info.size, '\0');
  std::unique_ptr<zip_file_t, int (*)(zip_file_t*)> file(zip_fopen_index(archive.get(), info.index, 0), zip_fclose);
  // The library verifies the checksum only when it reaches the end of the file, so try to read past the last byte.
  char end = 0;
  bool isComplete = file && zip_fread(file.get(), content.data(), info.size) == zip_int64_t(info.size) &&
                    zip_fread(file.get(), &end, 1) == 0;
  if (!isComplete) throw Error(fmt::format("Can't unpack {}/{}: the archive is damaged", Name, path));
  return content;
}

void AssetBundle::Unload(bool allObjects) {
  // Close the archive first, because it reads from the bytes.
  archive.reset();
  bytes = {};
  if (allObjects) Loaded->clear();
}

}  // namespace Lib::Res::Ab
