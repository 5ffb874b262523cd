#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/core/coroutine.h"
#include "engine/draw/texture.h"
#include "res/data_downloader.h"

namespace App::Ui {

// Loads images that may contain text, for example those of events and offers: from this device if they were stored
// before, otherwise from the web, if possible in the player's language.
class LocalizedSpriteLoader final : public Engine::Component {
public:
  using SpritePtr = std::shared_ptr<const Engine::Sprite>;  // Keep this for as long as you show the sprite.
  using Loaded = std::function<void(SpritePtr sprite, bool wasDownloaded)>;
  using Failed = std::function<void(const std::string& error)>;

  RequiredRef<Res::LocalizedDataDownloader> Downloader;
  bool SaveToCache = true;
  FIELDS(Downloader, SaveToCache)

  // Load(address, "Events", "hunt.png", "German", ...) downloads Events/hunt_German.png from that address.
  Engine::Coroutine Load(std::string baseUrl, std::string type, std::string name, std::string language,
                         Loaded onSuccess, Failed onFailed);
};

}  // namespace App::Ui
