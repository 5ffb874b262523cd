#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/core/coroutine.h"
#include "engine/draw/texture.h"
#include "res/data_downloader.h"

namespace App::Ui {

// Loads images that may contain text, for example for events and offers. Cached images are read from this device.
// Others are downloaded, if possible in the player's language.
class LocalizedSpriteLoader final : public Engine::Component {
public:
  using SpritePtr = std::shared_ptr<const Engine::Sprite>;  // Keep this for as long as you show the sprite.
  using SuccessCallback = std::function<void(SpritePtr sprite, bool wasDownloaded)>;
  using ErrorCallback = std::function<void(const std::string& error)>;

  RequiredRef<Res::LocalizedDataDownloader> Downloader;
  bool SaveToCache = true;
  FIELDS(Downloader, SaveToCache)

  // Load(url, "Events", "hunt.png", "German", ...) downloads url/Events/hunt_German.png.
  Engine::Coroutine Load(std::string baseUrl, std::string type, std::string name, std::string language,
                         SuccessCallback onSuccess, ErrorCallback onFailed);
};

}  // namespace App::Ui
