#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/canvas/text_field.h"
#include "ui/button.h"
#include "ui/panel_item.h"
#include "ui/window.h"

namespace App::Ui {

// In a list of friends: the way to those that Facebook knows.
class FriendInviteFindItemController final : public Lib::Ui::PanelItem {
public:
  RequiredRef<Lib::Ui::Comp::CButton> BtnFind;
  FIELDS(BtnFind)
  void Created() override;
};

// On the loading screen, for who wants to sign in before they play.
class ConnectToFbPanel final : public Engine::Component {
public:
  RequiredRef<Lib::Ui::Comp::CButton> ConnectButton;
  RequiredRef<Lib::Ui::Comp::CButton> PlayButton;
  FIELDS(ConnectButton, PlayButton)

  void SetAction(std::function<void()> connect, std::function<void()> play);  // Beside those that it has.
  void Show(bool show) { Owner()->SetActive(show); }
  bool IsShown() const { return Owner()->IsActive(); }
};

// One address to which an invitation goes.
class EmailInputFieldController final : public Engine::Component {
public:
  RequiredRef<Engine::TextField> InputEmail;
  RequiredRef<Lib::Ui::Comp::CButton> BtnRemove;
  RequiredRef<Engine::Object> LblWrongEmail;
  FIELDS(InputEmail, BtnRemove, LblWrongEmail)
  int Index = 0;

  void Init(int index);  // The first one stays.
};

// Writes invitations to up to five friends, in the device's own mail program.
class EmailInviteController final : public Lib::Ui::WindowController {
public:
  static constexpr size_t MaxAddresses = 5;

  RequiredRef<Engine::Object> InputFieldContainer;
  RequiredRef<Engine::Object> InputFieldRes;
  RequiredRef<Lib::Ui::Comp::CButton> BtnSendInvite;
  FIELDS_WITH_BASE(WindowController, InputFieldContainer, InputFieldRes, BtnSendInvite)

  void Created() override;

  static bool VerifyEmailAddress(std::string_view address);   // "ann@owls.org"
  static std::string GetMailtoUrl(std::string_view address);  // The link that opens it.

private:
  void CreateInputField();
  void RemoveInputField(const Ref<EmailInputFieldController>& field);
  void OnEndEdit();
  bool VerifyAllAddresses();
  void SaveAddresses();
  void SendInvitation();

  std::vector<Ref<EmailInputFieldController>> mailInputs;
  std::vector<std::string> emails;
  int inputFieldIndex = 0;  // Of the next one. They never come again.
};

}  // namespace App::Ui
