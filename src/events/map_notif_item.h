#pragma once

#include <functional>
#include <string>

#include "engine/canvas/image.h"
#include "ui/button.h"
#include "ui/controller.h"
#include "ui_common/badges.h"

namespace App::Ui {

// One of the round buttons beside the map: something goes on there.
class MapNotifItemController final : public Lib::Ui::Controller {
public:
  Ref<Lib::Ui::Comp::CButton> BtnWhole;
  Ref<Engine::Image> ImgIcon;
  Ref<NotificationIconBase> NotifIcon;     // How much news there is.
  Ref<Engine::Object> ImgExclamationMark;  // Something waits for the player.
  FIELDS(BtnWhole, ImgIcon, NotifIcon, ImgExclamationMark)

  using Controller::Init;
  // Its button is "BtnMapNotif_" and the type.
  void Init(const std::string& type, std::function<void()> onClick, const std::string& spritePath = "");
  void SetAlert(int count) {
    if (NotifIcon) NotifIcon->Show(count);
  }
  void SetAlert(bool state) {
    if (ImgExclamationMark) ImgExclamationMark->SetActive(state);
  }
  void SetIcon(Ref<const Engine::Sprite> sprite) {
    if (ImgIcon) ImgIcon->SetPicture(sprite.Get());
  }
};

}  // namespace App::Ui
