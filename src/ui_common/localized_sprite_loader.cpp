/*
 * Delivers an image as a sprite through a callback, from the texture cache if possible and
 * otherwise by download. A cache hit finishes without touching the downloader.
 */
#include "ui_common/localized_sprite_loader.h"

#include "res/resource_manager.h"
#include "ui_common/time_utils.h"

namespace App::Ui {

Engine::Coroutine LocalizedSpriteLoader::Load(std::string baseUrl, std::string type, std::string name,
                                              std::string language, SuccessCallback onSuccess, ErrorCallback onFailed) {
  Lib::Res::ExternTextureManager& cache = *Lib::Res::ResourceManager::Current()->ExTextureLoader;
  // The same localized name is used to look up and to store the texture, so a saved download is
  // found by the next call for that language.
  std::string cachedName = Res::LocalizedDataDownloader::GetLocalizedName(name, language);
  if (Lib::Res::ImagePtr cached = cache.GetTexture(cachedName)) {
    onSuccess(Engine::ImageFile::MakeSprite(name, cached, {0, 0}), /*wasDownloaded*/ false);
    co_return;
  }
  Downloader->Url = baseUrl;
  // Capturing by reference works because the coroutine's parameters and locals stay alive while it
  // awaits the download below.
  Lib::Res::Loaded<Engine::ImageFile> onDownloaded = [&](Lib::Res::ImagePtr image) {
    onSuccess(Engine::ImageFile::MakeSprite(name, image, {0, 0}), /*wasDownloaded*/ true);
    if (SaveToCache)
      cache.AddTexture(cachedName, {.Timestamp = TimeUtils::UnixTimeNow(), .FileName = cachedName, .Texture = image},
                       /*saveToFile*/ true);
  };
  std::string path = type + "/" + name;
  co_await Downloader->Download(path, language, onDownloaded, onFailed);
}

}  // namespace App::Ui
