#include "clans/clan_window_controller.h"

#include "engine/core/input.h"
#include "ui/event.h"
#include "ui/full_screen_window_closer.h"

namespace App::Ui {

using Lib::Ui::Evt::Event;
using Lib::Ui::Evt::Types;

void ClanWindowController::Created() {
  Animator->Trigger("Open");
  BtnClose->Clicked.Add(this, [this] { Close(); });
  Owner()->Add<Lib::Ui::FullScreenWindowCloser>()->OnClick = [this] { Close(); };
}

void ClanWindowController::Open(ClansContentController& clans) {
  clansController = &clans;
  clans.View->ActivateQuitButton(false);  // The back key closes this window instead of quitting the game.
  Engine::Input.DebounceTaps();
  Event{Types::WindowOpen, Owner()->Name}.Send();
}

void ClanWindowController::Close() {
  if (isClosing) return;
  isClosing = true;
  if (clansController) clansController->View->ActivateQuitButton(true);
  Engine::Input.DebounceTaps();
  Event{Types::WindowClose, Owner()->Name}.Send();
  if (Owner()->IsActive()) Animator->Trigger("Close");
  else Owner()->Destroy();  // An inactive window can't play its closing animation.
}

void ClanWindowController::Show(bool isVisible) {
  Owner()->SetActive(isVisible);
  // While this window is visible, the back key has to close it instead of asking whether to quit the game.
  clansController->View->ActivateQuitButton(!isVisible);
}

void ClanWindowController::OnEvent(const std::string& name) {
  if (name == "CloseFinished") Owner()->Destroy();
}

}  // namespace App::Ui
