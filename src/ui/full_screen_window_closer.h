#pragma once

#include <functional>

#include "framework/behaviour_god.h"
#include "ui/button.h"

namespace Lib::Ui {

// Closes its window when somebody taps beside the child "Panel". The window manager switches it on once the window is
// open; a screen may switch it off while it must not be left.
class FullScreenWindowCloser final : public Core::BehaviourGod {
public:
  std::function<void()> OnClick;  // Instead of closing.

  void Created() override;
  void Enabled() override;
  void Disabled() override;

private:
  void OnTap();
  Ref<Comp::CButton> button;
};

}  // namespace Lib::Ui
