#pragma once

#include <functional>
#include <memory>
#include <string>

#include "data/inbox.h"
#include "engine/canvas/label.h"
#include "engine/canvas/rectangle.h"
#include "inbox/banner.h"
#include "ui/button.h"
#include "ui/window.h"

namespace App::Ui {

class InboxMsgView final : public Lib::Ui::Window {
public:
  Ref<Lib::Ui::Comp::CButton> BtnOK;
  Ref<Lib::Ui::Comp::CButton> BtnBack;
  Ref<Ui::Banner> ImgBanner;
  Ref<Engine::Label> LblMessage;
  Ref<Engine::Label> LblButton;
  Ref<Engine::Object> ImgTick;  // On the button in place of a text.
  Ref<Engine::Rectangle> Panel;
  Ref<Engine::Rectangle> Letter;  // Picture and text; the paper is as high as they need.
  FIELDS_AFTER(Window, Required(BtnOK), Required(BtnBack), Required(ImgBanner), Required(LblMessage),
               Required(LblButton), Required(ImgTick), Required(Panel), Required(Letter))

  void Show(const Usr::Data::DefaultTextMessage& message);
};

// A note from the server, maybe with a picture and a link: "InboxMessageWindow".
class InboxMsgController final : public Lib::Ui::WindowController {
public:
  struct MessageParams {
    std::shared_ptr<const Usr::Data::DefaultTextMessage> Message;
    std::function<void()> OnConfirmClick;
    std::function<void()> OnCloseClick;
  };

  void Created() override;
  using WindowController::Init;
  void Init(const std::any& param) override;

private:
  void OnOkClick();
  void OnCloseClick();
  void Close();

  MessageParams msgParams;
};

}  // namespace App::Ui
