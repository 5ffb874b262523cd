#include "inbox/banner.h"

#include "engine/core/tween.h"
#include "engine/system/settings.h"
#include "net/session.h"
#include "ui/kv_ui_config.h"
#include "ui/ui_manager.h"

namespace App::Ui {

void Banner::Show(const std::string& type, const std::string& name, std::function<void()> loaded,
                  std::function<void()> failed) {
  Ref<Engine::Image> image = Get<Engine::Image>();
  image->SetEnabled(false);
  auto show = [=, this](LocalizedSpriteLoader::Picture sprite, bool isNew) {
    picture = std::move(sprite);
    image->SetPicture(picture.get());
    image->SetEnabled(true);
    constexpr float time = 0.2f;
    if (isNew) Engine::Animate(image.Get(), time, [image](float t) { image->Color.a = t; });
    if (loaded) loaded();
  };
  const Lib::Ui::UiContext& context = Lib::Ui::UiManager::Current()->Context;
  Engine::Run(this, Loader->Load(context.Session->Services.ServerController.PicturesUrl(), type, name,
                                 context.DataSaver->GetString(KvUiConfig::DataKey::Locale), show,
                                 [=](const std::string&) { failed(); }));
}

}  // namespace App::Ui
