#pragma once

#include <functional>
#include <string>

#include "engine/canvas/image.h"
#include "ui_common/localized_sprite_loader.h"

namespace App::Ui {

// Downloads an image, for example for an offer, and shows it in the Image component of the same object, which is hidden
// until then.
class Banner final : public Engine::Component {
public:
  RequiredRef<LocalizedSpriteLoader> Loader;
  FIELDS(Loader)

  void Show(const std::string& type, const std::string& name, std::function<void()> onLoaded,
            std::function<void()> onFailed);
  void Enabled() override;

private:
  std::function<void()> startDownload;  // Starts the download. Empty after the download has succeeded or failed.
  LocalizedSpriteLoader::SpritePtr loadedSprite;
};

}  // namespace App::Ui
