/*
 * Lets the player edit their name and sends it to the server. Each change of the text updates its
 * style and the button, and the end of editing also removes whitespace. The button checks the name
 * once more before sending it. The response is announced to other screens, and the window closes
 * only if the name was accepted.
 */
#include "player/player_name_window.h"

#include <algorithm>

#include "data/player_text.h"
#include "data/user.h"
#include "net/account_actions.h"
#include "res/sound_manager.h"
#include "ui/game.h"
#include "ui/resource_lists.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/input_lock.h"
#include "ui_common/ui_message_box.h"
#include "ui_common/window_closer.h"

namespace App::Ui {

using Lib::Ui::Translate;

void PlayerNameWindowController::Created() {
  WindowController::Created();
  InputNameField->Changed.Add<&PlayerNameWindowController::OnValueChanged>(this);
  InputNameField->EditEnded.Add<&PlayerNameWindowController::OnEndEdit>(this);
  BtnClose->BackKeyInTutorial = true;  // Choosing a name is optional, even during the tutorial.
  BtnContinue->Clicked.Add<&PlayerNameWindowController::OnContinueClick>(this);
}

void PlayerNameWindowController::Init(const std::any&) {
  const std::string& name = Player().Profile.Name;
  if (Ref<Engine::Label> hint = InputNameField->Hint ? InputNameField->Hint->Get<Engine::Label>() : nullptr) {
    hint->SetText(name.empty() ? Translate("STR_NAME") : name);
  }
  InputNameField->SetValue(name);
  // The current name never passes ValidateName, so the button starts out disabled. This call also
  // sets the "line wrong" style, so the next line has to come after it.
  OnValueChanged(name);
  InputNameField->Text->SetStyle("line ink");  // Don't mark the current name as wrong, although it can't be submitted.
  InputNameField->StartEditing();
}

// The comparison is exact, so a player called "mage" can change the name to "Mage".
bool PlayerNameWindowController::ValidateName(std::string_view name) const {
  return Usr::PlayerText::IsPlayerName(name) && name != Player().Profile.Name;
}

void PlayerNameWindowController::OnValueChanged(const std::string& name) {
  bool isValid = ValidateName(name);
  InputNameField->Text->SetStyle(isValid ? "line ink" : "line wrong");
  BtnContinue->SetInteractable(isValid);
  BtnContinue->GreyUnless(isValid);
}

// Spaces are removed only now, not during typing. "Mage " is therefore marked as wrong until
// editing ends, and then becomes "Mage".
void PlayerNameWindowController::OnEndEdit(const std::string& name) {
  std::string nameWithoutSpaces = Usr::PlayerText::RemoveWhitespace(name);
  InputNameField->SetValue(nameWithoutSpaces);
  OnValueChanged(nameWithoutSpaces);
}

// Shows the result even if the window has been closed in the meantime.
static void ShowResult(const Net::Api::UpdateUserAvatarResponse& response) {
  // Also sent if the name was rejected. The HUD and the profile window ignore the text in the
  // event and read the name from the profile again.
  Lib::Ui::Evt::Event{Lib::Ui::Evt::Types::PlayerNameChanged, Player().Profile.Name}.Send();
  Game().SoundManager->PlaySfx(response.NickRejected ? "AnswerWrong" : "AnswerRight");
  if (response.NickRejected) UiMessageBox::OpenMessage("", Translate("STR_WRONG_NICKNAME"));
}

void PlayerNameWindowController::OnContinueClick() {
  std::string name = InputNameField->Value();
  OnValueChanged(name);
  // Checked whatever state the button is in, so that an invalid name isn't sent.
  if (!ValidateName(name)) return;
  const Usr::Data::CustomizationConfig& look = Player().Profile.Customization;
  // Doesn't capture `this`, because the response can arrive after the window is gone. After a
  // rejection, the window stays open for another try.
  auto onResponse = [close = MakeCloseCallback(*this)](const Net::Api::UpdateUserAvatarResponse& response) {
    ShowResult(response);
    if (!response.NickRejected) close();
  };
  // The request contains the whole look, so the current body and clothes are sent along unchanged.
  Player().Actions->Accounts->UpdateUserAvatar(name, look.SpriteOptions, look.BodyId, WithInputLock(onResponse));
}

}  // namespace App::Ui
