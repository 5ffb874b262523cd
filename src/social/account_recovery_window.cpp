/*
 * Lets a player switch to an existing account by entering its ID and a recovery token. Each change
 * to either field decides whether the button can be used, a click sends both values to the server,
 * and the answer leads to an error message or to a change of user in the session.
 */
#include "social/account_recovery_window.h"

#include "data/player_text.h"
#include "data/user.h"
#include "net/account_actions.h"
#include "net/session.h"
#include "ui/game.h"
#include "ui/resource_lists.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/input_lock.h"
#include "ui_common/ui_message_box.h"

namespace App::Ui {

void AccountRecoveryWindowController::Created() {
  WindowController::Created();
  InputIdField->Changed.Add<&AccountRecoveryWindowController::OnInputsChanged>(this);
  InputTokenField->Changed.Add<&AccountRecoveryWindowController::OnInputsChanged>(this);
  BtnRecover->Clicked.Add<&AccountRecoveryWindowController::OnRecoverClick>(this);
}

void AccountRecoveryWindowController::OnInputsChanged(const std::string&) {
  bool isComplete = !InputIdField->Value().empty() && !InputTokenField->Value().empty();
  BtnRecover->SetInteractable(isComplete);
  BtnRecover->GreyUnless(isComplete);
}

// Uses nothing from the window, so it needs no check that the window still exists.
static void OnRecoveryResponse(const Net::Api::RecoverAccountResponse& response) {
  // A response without a key is a failure, too: there is no account to switch to.
  if (!response.Error.empty() || response.UseKey.empty()) {
    UiMessageBox::OpenMessage(Lib::Ui::Translate("STR_RECOVER_ACCOUNT"),
                              Lib::Ui::Translate("STR_ACCOUNT_RECOVERY_INCORRECT_DATA"));
    return;
  }
  Game().Session->ChangeUser(response.UseKey, response.UseSessionKey, response.LastResponseKey);
}

void AccountRecoveryWindowController::OnRecoverClick() {
  using Usr::PlayerText::RemoveWhitespace;
  // Removes whitespace that may come from copying, so "AB 12" is sent as "AB12". The fields
  // themselves keep the text as entered.
  Player().Actions->Accounts->RecoverAccount(RemoveWhitespace(InputIdField->Value()),
                                             RemoveWhitespace(InputTokenField->Value()),
                                             WithInputLock(OnRecoveryResponse));
}

}  // namespace App::Ui
