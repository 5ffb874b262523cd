/*
 * Gets a picture by name and hands it to a callback as a sprite, from the texture cache if it is
 * there and from the downloader otherwise. A downloaded picture goes to the callback first and
 * then, if SaveToCache is set, into the cache, where the next Load finds it.
 */
#include "kit/localized_sprite_loader.h"

#include "kit/time_utils.h"
#include "res/resource_manager.h"

namespace App::Ui {

static LocalizedSpriteLoader::Picture MakeSprite(const std::string& name, const Engine::Pixels& picture) {
  return Engine::Sprite::Make(name, picture, {0, 0});
}

Engine::Routine LocalizedSpriteLoader::Load(std::string baseUrl, std::string type, std::string name,
                                            std::string language, Loaded onSuccess, Failed onFailed) {
  Lib::Res::ExternTextureManager& cache = *Lib::Res::ResourceManager::Current()->ExTextureLoader;
  // The name alone is the key; type and language matter only for the download.
  if (Lib::Res::Picture known = cache.GetTexture(name)) {
    // The flag tells the receiver whether the picture was just downloaded: false here, true below.
    onSuccess(MakeSprite(name, *known), false);
    co_return;
  }
  Downloader->Url = baseUrl;
  // Captures by reference, which works because the routine's frame holds all of these while it
  // awaits the download. The callback must not be called after the routine has ended.
  Lib::Res::PictureLoaded loaded = [&](Lib::Res::Picture picture, const std::string& file) {
    onSuccess(MakeSprite(name, *picture), true);
    if (SaveToCache)
      cache.AddTexture(name, {.Timestamp = TimeUtils::UnixTimeNow(), .FileName = name, .Texture = picture}, file);
  };
  std::string path = type + "/" + name;
  co_await Downloader->Download(path, language, loaded, onFailed);
}

}  // namespace App::Ui
