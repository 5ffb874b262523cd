#include "inbox/inbox_message_window.h"

#include "engine/system/device.h"
#include "inbox/banner.h"
#include "res/text_manager.h"
#include "services/deep_linker.h"
#include "ui/full_screen_window_closer.h"
#include "ui/ui_manager.h"

namespace App::Ui {

// A server may send a text, or the key of one that the game has.
static std::string TextOrKey(const std::string& text, const Lib::Ui::UiContext& context) {
  return text.starts_with("STR_") ? context.TextManager->GetText(text) : text;
}

void InboxMsgView::Initialize(const std::string& message, const std::string& buttonLabel, const Lib::Ui::UiContext& context) {
  LblMessage->Owner()->SetActive(!message.empty());
  LblMessage->SetText(TextOrKey(message, context));
  LblButton->SetText(TextOrKey(buttonLabel, context));
  ImgTick->SetActive(buttonLabel.empty());
}

void InboxMsgController::Init(const std::any& param) {
  auto& view = static_cast<InboxMsgView&>(*View);
  const auto* params = std::any_cast<MessageParams>(&param);
  msgParams = params ? *params : MessageParams();
  if (const auto& message = msgParams.Message) {
    view.Initialize(message->Text, message->ButtonLabel, *Context);
    view.BtnBack->Owner()->SetActive(!message->Url.empty());
    view.Banner->Owner()->SetActive(!message->Image.empty());
    if (!message->Image.empty()) view.Banner->Show("Messages/", message->Image, {}, [this] { Close(); });
  }
  view.BtnOK->Clicked.Clear();
  view.BtnOK->Clicked.Add<&InboxMsgController::OnOkClick>(this);
  view.BtnBack->Clicked.Clear();
  view.BtnBack->Clicked.Add<&InboxMsgController::OnCloseClick>(this);
}

void InboxMsgController::OnOkClick() {
  const std::string url = msgParams.Message ? msgParams.Message->Url : "";
  if (!url.empty() && !Context->DeepLinker->LinkTo(url)) Engine::Device.OpenAddress(url);
  if (msgParams.OnConfirmClick) msgParams.OnConfirmClick();
  Close();
}

void InboxMsgController::OnCloseClick() {
  if (msgParams.OnCloseClick) msgParams.OnCloseClick();
  Close();
}

void InboxMsgController::Close() { Context->WindowManager->CloseWindow(Name()); }

}  // namespace App::Ui
