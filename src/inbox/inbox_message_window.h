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
  RequiredRef<Lib::Ui::Comp::CButton> BtnOK;
  RequiredRef<Lib::Ui::Comp::CButton> BtnBack;
  RequiredRef<Ui::Banner> ImgBanner;
  RequiredRef<Engine::Label> LblMessage;
  RequiredRef<Engine::Label> LblButton;
  RequiredRef<Engine::Object> ImgTick;  // Shown on the button if it has no text.
  RequiredRef<Engine::Rectangle> Panel;
  RequiredRef<Engine::Rectangle> Message;  // Contains the image and the text. The panel's height is adjusted to fit.
  FIELDS_WITH_BASE(Window, BtnOK, BtnBack, ImgBanner, LblMessage, LblButton, ImgTick, Panel, Message)

  void Show(const Usr::Data::DefaultTextMessage& message);
};

// The controller of "InboxMessageWindow", which shows a message from the server, with an optional image and link.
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
