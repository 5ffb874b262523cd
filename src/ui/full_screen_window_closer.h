#pragma once

#include <functional>

#include "framework/behaviour_god.h"
#include "ui/button.h"

namespace Lib::Ui {

// Closes its window when the player taps outside its "Panel" child. The window manager enables this component once the
// window has opened. Screens can disable it while the window has to stay open.
class FullScreenWindowCloser final : public Core::BehaviourGod {
public:
  std::function<void()> OnClick;  // If set, called instead of closing the window.

  void Created() override;
  void Enabled() override;
  void Disabled() override;

private:
  void OnTap();
  Ref<Comp::CButton> button;
};

}  // namespace Lib::Ui
