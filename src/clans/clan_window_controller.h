#pragma once

#include <string>

#include "clans/clans_content_controller.h"
#include "engine/core/animator.h"

namespace App::Ui {

// Base class for windows inside the lobby's clan section. They are children of the section and aren't managed by
// WindowManager. Their templates use the widget "clan_window" as a frame.
class ClanWindowController : public Engine::Component {
public:
  RequiredRef<Engine::Animator> Animator;
  RequiredRef<Lib::Ui::Comp::CButton> BtnClose;
  FIELDS(Animator, BtnClose)
  CALLABLE(OnEvent)

  void Open(ClansContentController& clans);
  virtual void Close();                   // Closes the window. Also called when the player taps outside it.
  void Show(bool isVisible);              // Hides the window without closing it, or shows it again.
  void OnEvent(const std::string& name);  // Called by the animator. "CloseFinished" destroys the window.

  void Created() override;  // Overrides have to call this.

protected:
  Ref<ClansContentController> clansController;

private:
  bool isClosing = false;
};

}  // namespace App::Ui
