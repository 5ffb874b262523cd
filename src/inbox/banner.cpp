#include "inbox/banner.h"

#include "engine/core/tween.h"
#include "engine/system/settings.h"
#include "net/session.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"

namespace App::Ui {

void Banner::Show(const std::string& type, const std::string& name, std::function<void()> loaded,
                  std::function<void()> failed) {
  Ref<Engine::Image> image = Get<Engine::Image>();
  image->SetEnabled(false);
  auto show = [=, this](LocalizedSpriteLoader::Picture sprite, bool isNew) {
    load = nullptr;
    picture = std::move(sprite);
    image->SetPicture(picture.get());
    image->SetEnabled(true);
    constexpr float time = 0.2f;
    if (isNew) {
      image->Color.a = 0;  // The animation starts in the next frame.
      Engine::Animate(image.Get(), time, [image](float t) { image->Color.a = t; });
    }
    if (loaded) loaded();
  };
  auto fail = [=, this](const std::string&) {
    load = nullptr;
    failed();
  };
  load = [=, this] {
    const Lib::Ui::UiContext& context = Game();
    Engine::Run(this, Loader->Load(context.Session->Services.ServerController.PicturesUrl(), type, name,
                                   context.DataSaver->GetString(KvUiConfig::DataKey::Locale), show, fail));
  };
  Enabled();
}

// Downloads the image only while its object is active.
void Banner::Enabled() {
  if (std::function<void()> begin = Owner()->IsActive() ? load : nullptr) begin();
}

}  // namespace App::Ui
