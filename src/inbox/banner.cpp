#include "inbox/banner.h"

#include "engine/core/tween.h"
#include "engine/system/settings.h"
#include "net/session.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"

namespace App::Ui {

void Banner::Show(const std::string& type, const std::string& name, std::function<void()> onLoaded,
                  std::function<void()> onFailed) {
  Ref<Engine::Image> image = Get<Engine::Image>();
  image->SetEnabled(false);
  auto showSprite = [=, this](LocalizedSpriteLoader::SpritePtr sprite, bool isDownloaded) {
    startDownload = nullptr;
    loadedSprite = std::move(sprite);
    image->SetSprite(loadedSprite.get());
    image->SetEnabled(true);
    constexpr float fadeDuration = 0.2f;
    if (isDownloaded) {
      image->Color.a = 0;  // The animation doesn't start until the next frame.
      Engine::Animate(image.Get(), fadeDuration, [image](float progress) { image->Color.a = progress; });
    }
    if (onLoaded) onLoaded();
  };
  auto onError = [=, this](const std::string&) {
    startDownload = nullptr;
    onFailed();
  };
  startDownload = [=, this] {
    const Lib::Ui::UiContext& context = Game();
    Engine::Run(this, Loader->Load(context.Session->Services.ServerController.PicturesUrl(), type, name,
                                   context.DataSaver->GetString(KvUiConfig::DataKey::Locale), showSprite, onError));
  };
  Enabled();  // Starts the download now if the object is active.
}

// Starts the pending download, if any, once the object is active.
void Banner::Enabled() {
  if (!Owner()->IsActive() || !startDownload) return;
  std::function<void()> download = startDownload;  // A copy, because the call clears the member if the image is cached.
  download();
}

}  // namespace App::Ui
