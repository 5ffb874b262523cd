#include "inbox/banner.h"

#include "engine/system/clock.h"
#include "engine/system/settings.h"
#include "net/session.h"
#include "res/resource_manager.h"
#include "ui/kv_ui_config.h"
#include "ui/ui_manager.h"

namespace App::Ui {

using Lib::Res::Picture;

void Banner::Show(const std::string& folder, const std::string& name, std::function<void()> loaded, std::function<void()> failed) {
  Get<Engine::Image>()->SetEnabled(false);
  const Lib::Ui::UiContext& context = Lib::Ui::UiManager::Current()->Context;
  if (Picture known = context.ResourceManager->ExTextureLoader->GetTexture(name)) {
    SetImage(*known);
    if (loaded) loaded();
    return;
  }
  Downloader->Url = context.Session->Services.ServerController.Url + "/pictures";
  auto keep = [self = Ref<Banner>(this), name, loaded](Picture picture) {
    Lib::Res::ResourceManager::Current()->ExTextureLoader->AddTexture(
        name, {.Timestamp = Engine::Clock::UtcSeconds(), .FileName = name, .Texture = picture}, true);
    self->SetImage(*picture);
    if (loaded) loaded();
  };
  Engine::Run(this, Downloader->Download(folder + name, context.DataSaver->GetString(KvUiConfig::DataKey::Locale), keep,
                                         [failed](const std::string&) { if (failed) failed(); }));
}

void Banner::SetImage(const Engine::Pixels& picture) {
  Ref<Engine::Image> image = Get<Engine::Image>();
  image->SetPicture(nullptr);
  sprite = Engine::Sprite::Make("Banner", picture, {0, 0});
  image->SetPicture(sprite.get());
  image->SetEnabled(true);
}

}  // namespace App::Ui
