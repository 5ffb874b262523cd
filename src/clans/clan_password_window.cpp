#include "clans/clan_password_window.h"

#include "ui/text_ext.h"
#include "ui/window_manager.h"

namespace App::Ui {

void ClanPasswordWindowController::Created() {
  WindowController::Created();
  InfoText->EnableTags(false);  // Contains the clan's name, which was chosen by a player.
  PasswordInputField->SendButton = JoinButton;
  JoinButton->Clicked.Add(this, [this] {
    auto onEnter = std::exchange(passData.OnEnterPassword, nullptr);  // Called for the first tap only.
    if (onEnter) onEnter(passData.Clan.Key, PasswordInputField->Value());
    Context->WindowManager->CloseWindow(Name());
  });
}

void ClanPasswordWindowController::Init(const std::any& param) {
  const auto* data = std::any_cast<PasswordData>(&param);
  if (!data) throw Error("ClanPasswordWindow: expected a PasswordData");
  passData = *data;
  InfoText->SetText(Lib::Ui::Translate("STR_CLANS_PASSWORD_WINDOW_TITLE", {{"clanName", passData.Clan.Name}}));
  PasswordInputField->StartEditing();
}

}  // namespace App::Ui
