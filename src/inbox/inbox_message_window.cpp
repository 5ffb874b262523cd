/*
 * Shows a text message with an optional picture, link and button label. Init fills the view, and
 * each of the two buttons runs its own callback before the window closes; OK also follows the
 * link.
 */
#include "inbox/inbox_message_window.h"

#include "engine/canvas/layout.h"
#include "engine/system/device.h"
#include "services/deep_linker.h"
#include "ui/full_screen_window_closer.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"

namespace App::Ui {

void InboxMsgView::Show(const Usr::Data::DefaultTextMessage& message) {
  LblMessage->Owner()->SetActive(!message.Text.empty());
  LblMessage->SetText(Lib::Ui::TranslateIfKey(message.Text));
  LblButton->SetText(Lib::Ui::TranslateIfKey(message.ButtonLabel));
  // The tick takes the place of a missing button label.
  ImgTick->SetActive(message.ButtonLabel.empty());
  // Only a message with a link needs a second button, for leaving without following it.
  BtnBack->Owner()->SetActive(!message.Url.empty());
  ImgBanner->Owner()->SetActive(!message.Image.empty());

  // Resize the panel by the change in the message's height.
  float previousHeight = Message->Size().y;
  Engine::Layout::Rebuild(Message->Owner());
  // If the message grows from 120 to 180, a panel of 400 becomes 460.
  Panel->SetHeight(Panel->Size().y + Message->Size().y - previousHeight);
}

void InboxMsgController::Created() {
  WindowController::Created();
  auto& view = static_cast<InboxMsgView&>(*View);
  view.BtnOK->Clicked.Add<&InboxMsgController::OnOkClick>(this);
  view.BtnBack->Clicked.Add<&InboxMsgController::OnCloseClick>(this);
}

void InboxMsgController::Init(const std::any& param) {
  auto& view = static_cast<InboxMsgView&>(*View);
  const auto* params = std::any_cast<MessageParams>(&param);
  msgParams = params ? *params : MessageParams();
  if (const auto& message = msgParams.Message) {
    // Comes before the banner's own Show because it activates the banner's object; an inactive
    // Banner puts off its download.
    view.Show(*message);
    if (!message->Image.empty())
      view.ImgBanner->Show("Messages", message->Image, /*onLoaded*/ {}, /*onFailed*/ [this] { Close(); });
  }
  // A click on the closer counts as OK, so it follows the link too.
  if (Ref<Lib::Ui::FullScreenWindowCloser> closer = Get<Lib::Ui::FullScreenWindowCloser>()) {
    closer->OnClick = [this] { OnOkClick(); };
  }
}

void InboxMsgController::OnOkClick() {
  const std::string url = msgParams.Message ? msgParams.Message->Url : "";
  // The device opens the address only if the deep linker doesn't take it.
  if (!url.empty() && !Context->DeepLinker->LinkTo(url)) Engine::Device.OpenUrl(url);
  if (msgParams.OnConfirmClick) msgParams.OnConfirmClick();
  Close();
}

void InboxMsgController::OnCloseClick() {
  if (msgParams.OnCloseClick) msgParams.OnCloseClick();
  Close();
}

void InboxMsgController::Close() { Context->WindowManager->CloseWindow(Name()); }

}  // namespace App::Ui
