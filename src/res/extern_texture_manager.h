#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "base/dictionary.h"
#include "base/fields.h"
#include "engine/draw/image_file.h"
#include "engine/system/data_folder.h"

namespace Lib::Res {

using ImagePtr = std::shared_ptr<const Engine::ImageFile>;  // ImageFile::MakeSprite turns it into a sprite.

// Caches downloaded images, such as banners and event images, in the game's data folder, so that each one is downloaded
// only once.
class ExternTextureManager {
public:
  struct CacheTextureData {
    int64_t Timestamp = 0;  // Time of the download in Unix seconds. Unused, because images don't expire.
    std::string FileName;
    ImagePtr Texture;  // Not in FIELDS: stored in its own file. Null while the image isn't in memory.
    FIELDS(Timestamp, FileName)
  };

  explicit ExternTextureManager(Engine::DataFolder& folder);

  // Returns a cached image, or null if it isn't cached or can't be read. In that case, download it and call AddTexture.
  ImagePtr GetTexture(std::string_view id);
  void AddTexture(std::string_view id, CacheTextureData data, bool saveToFile);
  void ClearAllTextureReferences();  // Removes all images from memory. They are reloaded from their files when needed.
  void SaveCache();                  // Saves the index of the cached images.
  void DeleteAll();                  // Deletes all cached images, so that they are downloaded again.

private:
  Engine::DataFolder& folder;
  Lib::DbDictionary<std::string, CacheTextureData> pictures;
};

}  // namespace Lib::Res
