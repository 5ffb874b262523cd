#pragma once

#include <string>
#include <string_view>

#include "engine/canvas/label.h"
#include "engine/canvas/text_field.h"
#include "ui/button.h"
#include "ui/window.h"

namespace App::Ui {

// Base class for windows with an input field, a submit button and a line for the result. It only validates a friend's
// ID; derived classes send the request.
class AddFriendController : public Lib::Ui::WindowController {
public:
  RequiredRef<Engine::TextField> InputAccoundID;
  RequiredRef<Lib::Ui::Comp::CButton> BtnAddFriend;
  RequiredRef<Engine::Label> LblResult;
  FIELDS_WITH_BASE(WindowController, InputAccoundID, BtnAddFriend, LblResult)

  void Created() override;  // Overrides have to call this.
  using WindowController::Init;
  void Init(const std::any&) override;

  virtual void SendRequestClick();
  bool Validate();  // Returns false and shows an error if the input is the player's own ID.
  void ShowResult(bool hasText, std::string_view text, bool isSuccess);  // If `hasText` is false, `text` is ignored.

private:
  void OnValueChanged(const std::string&) { SetNameColor(true); }
  void SetNameColor(bool isValid);  // Colours the player's input.
};

}  // namespace App::Ui
