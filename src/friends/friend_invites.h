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
  Ref<Lib::Ui::Comp::CButton> BtnFind;
  FIELDS(Required(BtnFind))
  void Created() override;
};

// On the loading screen, for who wants to sign in before they play.
class ConnectToFbPanel final : public Engine::Component {
public:
  Ref<Lib::Ui::Comp::CButton> ConnectButton;
  Ref<Lib::Ui::Comp::CButton> PlayButton;
  FIELDS(Required(ConnectButton), Required(PlayButton))

  void SetAction(std::function<void()> connect, std::function<void()> play);  // Beside those that it has.
  void Show(bool show) { Owner()->SetActive(show); }
  bool IsShown() const { return Owner()->IsActive(); }
};

// One address to which an invitation goes.
class EmailInputFieldController final : public Engine::Component {
public:
  Ref<Engine::TextField> InputEmail;
  Ref<Lib::Ui::Comp::CButton> BtnRemove;
  Ref<Engine::Object> LblWrongEmail;
  FIELDS(Required(InputEmail), Required(BtnRemove), Required(LblWrongEmail))
  int Index = 0;

  void Init(int index);  // The first one stays.
};

// Writes invitations to up to five friends, in the device's own mail program.
class EmailInviteController final : public Lib::Ui::WindowController {
public:
  static constexpr size_t MostAddresses = 5;

  Ref<Engine::Object> MainPanelRT;
  Ref<Engine::Object> InputFieldRes;
  Ref<Lib::Ui::Comp::CButton> BtnSendInvite;
  FIELDS_AFTER(WindowController, Required(MainPanelRT), Required(InputFieldRes), Required(BtnSendInvite))

  void Created() override;

  static bool VerifyEmailAddress(std::string_view address);  // "ann@owls.org"
  static std::string LetterTo(std::string_view address);     // The link that opens it.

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
