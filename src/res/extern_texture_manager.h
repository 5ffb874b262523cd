#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "base/dictionary.h"
#include "base/fields.h"
#include "engine/draw/picture_file.h"
#include "engine/system/data_folder.h"

namespace Lib::Res {

using Picture = std::shared_ptr<const Engine::PictureFile>;  // PictureFile::Show shows it.

// Banners, event pictures and the like that came from the web. Each is loaded down once; from then on it lies in the
// game's data folder.
class ExternTextureManager {
public:
  struct CacheTextureData {
    int64_t Timestamp = 0;  // Unix seconds of the download. Nothing reads it: pictures never expire.
    std::string FileName;
    Picture Texture;  // None until it is asked for.
    FIELDS(Timestamp, FileName)
  };

  explicit ExternTextureManager(Engine::DataFolder& folder);

  Picture GetTexture(std::string_view id);  // None when it isn't here. Then load it down and add it.
  void AddTexture(std::string_view id, CacheTextureData data, bool saveToFile);
  void ClearAllTextureReferences();  // They are read again when they are needed.
  void SaveCache();                  // The list of all pictures.

private:
  Engine::DataFolder& folder;
  Lib::DbDictionary<std::string, CacheTextureData> pictures;
};

}  // namespace Lib::Res
