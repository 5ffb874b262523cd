#pragma once

#include <string>
#include <string_view>

#include "engine/canvas/label.h"
#include "engine/canvas/text_field.h"
#include "ui/button.h"
#include "ui/window.h"

namespace App::Ui {

// A window with one line to write, a button that sends it, and a line that tells what became of it. By itself it only
// looks at the id of a friend; who has something to send derives from it.
class AddFriendController : public Lib::Ui::WindowController {
public:
  RequiredRef<Engine::TextField> InputAccoundID;
  RequiredRef<Lib::Ui::Comp::CButton> BtnAddFriend;
  RequiredRef<Engine::Label> LblResult;
  FIELDS_WITH_BASE(WindowController, InputAccoundID, BtnAddFriend, LblResult)

  void Created() override;  // Overriders call this.
  using WindowController::Init;
  void Init(const std::any&) override;

  virtual void SendRequestClick();
  bool Validate();                                                   // Nobody is their own friend.
  void ShowResult(bool state, std::string_view text, bool success);  // Without `state` there is nothing to tell.

private:
  void OnValueChanged(const std::string&) { SetNameColor(true); }
  void SetNameColor(bool isFine);  // Of what the player wrote.
};

}  // namespace App::Ui
