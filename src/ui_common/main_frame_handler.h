#pragma once

#include <string>

#include "ui/main_frame.h"

namespace App::Ui {

// The world map, which is the scene behind the lobby's section "Battle" and hidden behind all others.
class IWorldMap {
public:
  virtual ~IWorldMap() = default;
  virtual void Show(bool show) = 0;
  virtual void CancelAutomaticActions([[maybe_unused]] const std::string& name) {
  }  // The next fight doesn't offer itself now.
};

// What each button of the lobby's bar opens, and why a locked one doesn't. For UiConfig::OnMainButtonSelected.
class KvMainFrameHandler {
public:
  static void OnMainButtonSelected(Lib::Ui::MainFrameButton& button, Lib::Ui::MainFrameController& frame);
};

}  // namespace App::Ui
