#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/canvas/text_field.h"
#include "ui/button.h"
#include "ui/panel_item.h"
#include "ui/window.h"

namespace App::Ui {

// An item in a list of friends. Its button opens the list of Facebook friends.
class FriendInviteFindItemController final : public Lib::Ui::PanelItem {
public:
  RequiredRef<Lib::Ui::Comp::CButton> BtnFind;
  FIELDS(BtnFind)
  void Created() override;
};

// An input field for the email address of a friend to invite.
class EmailInputFieldController final : public Engine::Component {
public:
  RequiredRef<Engine::TextField> InputEmail;
  RequiredRef<Lib::Ui::Comp::CButton> BtnRemove;
  RequiredRef<Engine::Object> LblWrongEmail;
  FIELDS(InputEmail, BtnRemove, LblWrongEmail)
  int Index = 0;

  void Init(int index);  // The first field can't be removed.
};

// Lets the player invite up to five friends by email, using the device's mail app. Currently unused: no screen opens
// this window.
class EmailInviteController final : public Lib::Ui::WindowController {
public:
  static constexpr size_t MaxAddresses = 5;

  RequiredRef<Engine::Object> InputFieldContainer;
  RequiredRef<Engine::Object> InputFieldRes;
  RequiredRef<Lib::Ui::Comp::CButton> BtnSendInvite;
  FIELDS_WITH_BASE(WindowController, InputFieldContainer, InputFieldRes, BtnSendInvite)

  void Created() override;

  static bool VerifyEmailAddress(std::string_view address);   // Accepts addresses such as "ann@owls.org".
  static std::string GetMailtoUrl(std::string_view address);  // A link that opens the mail app.

private:
  void CreateInputField();
  void RemoveInputField(const Ref<EmailInputFieldController>& field);
  void OnEndEdit();
  bool VerifyAllAddresses();
  void SaveAddresses();
  void SendInvitation();

  std::vector<Ref<EmailInputFieldController>> mailInputs;
  std::vector<std::string> emails;
  int inputFieldIndex = 0;  // The index of the next field. Indices are never reused.
};

}  // namespace App::Ui
