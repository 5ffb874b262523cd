#include "social/add_friend_controller.h"

#include "data/user.h"
#include "ui/game.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"

namespace App::Ui {

void AddFriendController::Created() {
  WindowController::Created();
  InputAccoundID->Changed.Add<&AddFriendController::OnValueChanged>(this);
  BtnAddFriend->Clicked.Add(this, [this] { SendRequestClick(); });
}

void AddFriendController::Init(const std::any&) {
  ShowResult(false, "", true);
  InputAccoundID->StartEditing();
}

void AddFriendController::SendRequestClick() {
  if (Validate()) ShowResult(false, "", true);
}

bool AddFriendController::Validate() {
  bool isValid = InputAccoundID->Value() != Player().Profile.Id;
  if (!isValid) ShowResult(true, Lib::Ui::Translate("STR_CANNOT_FRIEND_YOURSELF"), false);
  return isValid;
}

void AddFriendController::ShowResult(bool hasText, std::string_view text, bool isSuccess) {
  SetNameColor(isSuccess);
  LblResult->SetStyle(isSuccess ? "line ink" : "line wrong");
  LblResult->SetText(hasText ? text : "");
}

void AddFriendController::SetNameColor(bool isValid) {
  InputAccoundID->Text->SetStyle(isValid ? "line ink" : "line wrong");
}

}  // namespace App::Ui
