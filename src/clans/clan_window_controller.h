#pragma once

#include <string>

#include "clans/clans_content_controller.h"
#include "engine/core/animator.h"

namespace App::Ui {

// A window that belongs to the section of clans, lies above it and leaves with it. Widgets/clan_window is its frame.
class ClanWindowController : public Engine::Component {
public:
  RequiredRef<Engine::Animator> Animator;
  RequiredRef<Lib::Ui::Comp::CButton> BtnClose;
  FIELDS(Animator, BtnClose)
  CALLABLE(OnEvent)

  void Open(ClansContentController& clans);
  virtual void Close();                   // Also by a tap beside it.
  void Show(bool state);                  // It stays open while it isn't seen.
  void OnEvent(const std::string& name);  // "CloseFinished" is its end.

  void Created() override;  // Overriders call this.

protected:
  Ref<ClansContentController> clansController;

private:
  bool isClosing = false;
};

}  // namespace App::Ui
