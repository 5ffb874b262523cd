/*
 * Collects email addresses in a growing list of fields and opens a prepared message in the mail
 * app for each one. A finished edit or a removal goes through VerifyAllAddresses, which marks
 * wrong fields and sets the state of the send button. Only a list that passes is copied to emails,
 * and SendInvitation reads just that copy, so a new path that enables the button must also save.
 */
#include "social/friend_invites.h"

#include <algorithm>

#include "engine/core/templates.h"
#include "engine/system/device.h"
#include "engine/system/url.h"
#include "ui/resource_lists.h"
#include "ui/ui_manager.h"

namespace App::Ui {

void FriendInviteFindItemController::Created() {
  PanelItem::Created();
  BtnFind->Clicked.Add(this, [] { Lib::Ui::UiManager::Current()->WindowManager.OpenWindow("FacebookFriendsWindow"); });
}

void EmailInputFieldController::Init(int index) {
  Index = index;
  Owner()->Name = "InputFieldEmail" + std::to_string(index);
  BtnRemove->Owner()->SetActive(index > 0);
  LblWrongEmail->SetActive(false);
}

void EmailInviteController::Created() {
  WindowController::Created();
  CreateInputField();
  BtnSendInvite->Clicked.Add<&EmailInviteController::SendInvitation>(this);
  // With a single empty field this check fails, which disables the button from the start.
  VerifyAllAddresses();
}

void EmailInviteController::CreateInputField() {
  Ref<EmailInputFieldController> field =
      Engine::Instantiate(InputFieldRes, InputFieldContainer)->Get<EmailInputFieldController>();
  field->Init(inputFieldIndex++);
  field->BtnRemove->Clicked.Add(this, [this, field] { RemoveInputField(field); });
  field->InputEmail->EditEnded.Add(this, [this](const std::string&) { OnEndEdit(); });
  mailInputs.push_back(field);
}

void EmailInviteController::RemoveInputField(const Ref<EmailInputFieldController>& field) {
  // The field leaves the list before it is destroyed, so that the check below doesn't touch it.
  std::erase(mailInputs, field);
  field->Owner()->Destroy();
  if (VerifyAllAddresses()) SaveAddresses();
}

void EmailInviteController::OnEndEdit() {
  if (!VerifyAllAddresses()) return;
  SaveAddresses();
  // The limit counts the fields present, not their indices: with four fields and the last one
  // filled, a fifth is added, and then no more. Calling back() is valid because the first field
  // can't be removed.
  if (mailInputs.size() < MaxAddresses && !mailInputs.back()->InputEmail->Value().empty()) CreateInputField();
}

bool EmailInviteController::VerifyEmailAddress(std::string_view address) {
  size_t atPosition = address.find('@');
  if (atPosition == 0 || atPosition == address.npos) return false;
  bool hasSecondAt = address.find('@', atPosition + 1) != address.npos;
  if (hasSecondAt) return false;
  std::string_view domain = address.substr(atPosition + 1);
  return domain.find('.') != domain.npos && domain.front() != '.' && domain.back() != '.';
}

bool EmailInviteController::VerifyAllAddresses() {
  bool areAllValid = true;
  for (const Ref<EmailInputFieldController>& field : mailInputs) {
    const std::string& address = field->InputEmail->Value();
    bool isInvalid = !address.empty() && !VerifyEmailAddress(address);
    field->LblWrongEmail->SetActive(isInvalid);
    bool isOnlyFieldEmpty = address.empty() && mailInputs.size() == 1;  // Then there is nobody to invite.
    if (isInvalid || isOnlyFieldEmpty) areAllValid = false;
  }
  BtnSendInvite->SetInteractable(areAllValid);
  constexpr bool darken = true;
  BtnSendInvite->GreyUnless(areAllValid, darken);
  return areAllValid;
}

void EmailInviteController::SaveAddresses() {
  emails.clear();
  for (const Ref<EmailInputFieldController>& field : mailInputs) {
    if (!field->InputEmail->Value().empty()) emails.push_back(field->InputEmail->Value());
  }
}

// Escapes the address to prevent header injection.
std::string EmailInviteController::GetMailtoUrl(std::string_view address) {
  std::string body = "Please Enter your message here\n\n\n\n________\n\nPlease Do Not Modify This\n\nModel: " +
                     Engine::Device.Model() + "\n\nOS: " + Engine::Device.System() + "\n\n________";
  // Without an '@', find returns npos; min turns that into the length, so the substr calls below
  // stay in range and don't throw.
  size_t atPosition = std::min(address.find('@'), address.size());
  std::string recipient = Engine::UrlEncode(address.substr(0, atPosition)) + "@" +
                          Engine::UrlEncode(address.substr(std::min(atPosition + 1, address.size())));
  return "mailto:" + recipient + "?subject=INVITATION&body=" + Engine::UrlEncode(body);
}

void EmailInviteController::SendInvitation() {
  for (const std::string& address : emails) Engine::Device.OpenUrl(GetMailtoUrl(address));
}

}  // namespace App::Ui
