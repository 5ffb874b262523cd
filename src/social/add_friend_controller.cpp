/*
 * Checks an ID typed by the player and reports the outcome in a result line and in the colour of
 * the input. Created hooks up the field and the button, and Init clears what an earlier opening
 * may have left. Validate and SendRequestClick both report through ShowResult, which keeps the two
 * styles in step.
 */
#include "social/add_friend_controller.h"

#include "data/user.h"
#include "ui/game.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"

namespace App::Ui {

void AddFriendController::Created() {
  WindowController::Created();
  // Typing restores only the colour of the input; the result line keeps its text until ShowResult
  // runs again.
  InputAccoundID->Changed.Add<&AddFriendController::OnValueChanged>(this);
  BtnAddFriend->Clicked.Add(this, [this] { SendRequestClick(); });
}

void AddFriendController::Init(const std::any&) {
  constexpr bool hasText = false, isSuccess = true;
  ShowResult(hasText, "", isSuccess);
  InputAccoundID->StartEditing();
}

// Only checks the input, and shows or removes the error. Derived classes send the request.
void AddFriendController::SendRequestClick() {
  constexpr bool hasText = false, isSuccess = true;
  if (Validate()) ShowResult(hasText, "", isSuccess);
}

bool AddFriendController::Validate() {
  bool isValid = InputAccoundID->Value() != Player().Profile.Id;
  constexpr bool hasText = true, isSuccess = false;
  if (!isValid) ShowResult(hasText, Lib::Ui::Translate("STR_CANNOT_FRIEND_YOURSELF"), isSuccess);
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
