/*
 * Sets up a map button: loads the icon in the background if there is a path, then names the button
 * and connects its click.
 */
#include "events/map_notif_item.h"

#include "base/if_alive.h"
#include "res/async_resource_factory.h"

namespace App::Ui {

void MapNotifItemController::Init(const std::string& type, std::function<void()> onClick,
                                  const std::string& spritePath) {
  if (!spritePath.empty()) {
    Context->AsyncFactory->LoadSprite(spritePath, IfAlive(this, [this](Ref<const Engine::Sprite> sprite) {
                                        if (sprite) SetIcon(sprite);
                                      }));
  }
  // Without a button, onClick is dropped, but the icon still loads.
  if (!BtnWhole) return;
  BtnWhole->SetName("BtnMapNotif_" + type);
  BtnWhole->Clicked.Add(this, std::move(onClick));
}

}  // namespace App::Ui
