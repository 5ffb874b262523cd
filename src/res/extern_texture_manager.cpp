#include "res/extern_texture_manager.h"

#include "engine/system/log.h"
#include "framework/io_utils.h"

namespace Lib::Res {

constexpr const char* IndexName = "PngCache.txt";

// Names come from the server and must not lead out of the folder of pictures.
static std::string FileOf(const std::string& name) {
  if (name.find_first_of("\\:") != name.npos || name.starts_with('/'))
    throw Error("\"" + name + "\" is no name for a picture");
  return "Images/" + name;
}

ExternTextureManager::ExternTextureManager(Engine::DataFolder& folder) : folder(folder) {
  std::optional<std::string> index = folder.Read(IndexName);
  if (!index) return;
  Engine::Guard(IndexName, [&] {
    decltype(pictures) read;
    TypeOf<decltype(pictures)>().Read(&read, Json::Parse(*index, IndexName), {});
    pictures = std::move(read);
  });
}

Picture ExternTextureManager::GetTexture(std::string_view id) {
  CacheTextureData* data = pictures.Find(id);
  if (!data) return nullptr;
  if (!data->Texture) {
    Engine::Guard("The picture of a message", [&] {
      std::optional<Engine::Pixels> read = IOUtils::GetTextureData(folder.PathOf(FileOf(data->FileName)));
      if (read) data->Texture = std::make_shared<Engine::Pixels>(std::move(*read));
    });
  }
  return data->Texture;
}

void ExternTextureManager::AddTexture(std::string_view id, CacheTextureData data, std::string_view file) {
  const CacheTextureData& added = pictures.Set(id, std::move(data));
  if (file.empty()) return;
  // On a full device the picture still serves until the game ends.
  Engine::Guard("Keeping a picture", [&] {
    folder.Write(FileOf(added.FileName), file);
    folder.Write(IndexName, TypeOf<decltype(pictures)>().Write(&pictures, {}).Write());
  });
}

void ExternTextureManager::ClearAllTextureReferences() {
  for (auto& [id, data] : pictures) data.Texture = nullptr;
}

}  // namespace Lib::Res
