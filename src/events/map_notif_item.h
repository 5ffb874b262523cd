#pragma once

#include <functional>
#include <string>

#include "engine/canvas/image.h"
#include "ui/button.h"
#include "ui/controller.h"
#include "ui_common/badges.h"

namespace App::Ui {

// A round button beside the map that opens a live event or the news.
class MapNotifItemController final : public Lib::Ui::Controller {
public:
  Ref<Lib::Ui::Comp::CButton> BtnWhole;
  Ref<Engine::Image> ImgIcon;
  Ref<NotificationIconBase> NotifIcon;     // Shows the number of unread news items.
  Ref<Engine::Object> ImgExclamationMark;  // Visible if the event can be joined or has a reward to claim.
  FIELDS(BtnWhole, ImgIcon, NotifIcon, ImgExclamationMark)

  using Controller::Init;
  // Names the button "BtnMapNotif_" followed by `type`.
  void Init(const std::string& type, std::function<void()> onClick, const std::string& spritePath = "");
  void SetAlert(int count) {
    if (NotifIcon) NotifIcon->Show(count);
  }
  void SetAlert(bool state) {
    if (ImgExclamationMark) ImgExclamationMark->SetActive(state);
  }
  void SetIcon(Ref<const Engine::Sprite> sprite) {
    if (ImgIcon) ImgIcon->SetSprite(sprite.Get());
  }
};

}  // namespace App::Ui
