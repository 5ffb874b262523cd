#include "res/extern_texture_manager.h"

#include "engine/system/log.h"
#include "framework/io_utils.h"

namespace Lib::Res {

constexpr const char* IndexName = "PngCache.txt";
constexpr const char* ImagesFolder = "Images";

// Returns the path of a cached image. Names come from the server, so prevent path traversal: this function rejects
// names that could be absolute paths, and DataFolder rejects "..".
static std::string ImageFilePath(const std::string& name) {
  if (name.find_first_of("\\:") != name.npos || name.starts_with('/'))
    throw Error("\"" + name + "\" isn't a valid name for an image");
  return std::string(ImagesFolder) + "/" + name;
}

ExternTextureManager::ExternTextureManager(Engine::DataFolder& folder) : folder(folder) {
  std::optional<std::string> index = folder.Read(IndexName);
  if (!index) return;
  Engine::RunGuarded(IndexName, [&] {
    decltype(pictures) storedPictures;
    TypeOf<decltype(pictures)>().Read(&storedPictures, Json::Parse(*index, IndexName), {});
    pictures = std::move(storedPictures);
  });
}

ImagePtr ExternTextureManager::GetTexture(std::string_view id) {
  CacheTextureData* data = pictures.Find(id);
  if (!data) return nullptr;
  if (!data->Texture) {
    Engine::RunGuarded("reading a stored image", [&] {
      std::string file = folder.PathOf(ImageFilePath(data->FileName));
      if (IOUtils::ExistsFile(file))
        data->Texture = std::make_shared<Engine::ImageFile>(IOUtils::LoadText(file), data->FileName);
    });
  }
  return data->Texture;
}

void ExternTextureManager::AddTexture(std::string_view id, CacheTextureData data, bool saveToFile) {
  const CacheTextureData& picture = pictures.Set(id, std::move(data));
  if (!saveToFile) return;
  // If the disk is full, the image can still be used until the next battle removes it from memory.
  Engine::RunGuarded("storing an image", [&] {
    if (picture.Texture) folder.Write(ImageFilePath(picture.FileName), picture.Texture->Bytes);
    SaveCache();
  });
}

void ExternTextureManager::SaveCache() {
  Engine::RunGuarded(IndexName,
                     [&] { folder.Write(IndexName, TypeOf<decltype(pictures)>().Write(&pictures, {}).Write()); });
}

void ExternTextureManager::ClearAllTextureReferences() {
  for (auto& [id, data] : pictures) data.Texture = nullptr;
}

void ExternTextureManager::DeleteAll() {
  pictures.Clear();
  std::error_code ignoredError;
  std::filesystem::remove_all(folder.PathOf(ImagesFolder), ignoredError);
  folder.Delete(IndexName);
}

}  // namespace Lib::Res
